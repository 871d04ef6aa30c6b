#!/usr/bin/env python3
"""A plain model of the reverb, written for clarity instead of speed, as a witness for ReverbTest.

Run it after a deliberate change of the sound:  ./ReverbModel.py > ImpulseResponses.inc
It knows settings that stand still only. Times and lengths are 32-bit floats, as rounding them decides about whole
samples; signals are doubles. Needs numpy.
"""
import textwrap

import numpy as np

f32 = np.float32
BLOCK = 32
COUNT = 1 + np.arange(BLOCK)

DEFAULTS = dict(rate=48000, chorus_rate=.48, chorus_depth=25, chorus_type=0, pre_delay=20,
                early=dict(level=-3, attack=40.2, time=30.6, slope=414.9, size=4.9, diffusion=100),
                one=dict(type=0, level=-3, envelope=24.6, time=1.1, size=7.44, diffusion=39.6, damping=4016,
                         balance=.41, crossover=2678, factor=4),
                two=dict(type=0, level=-3, envelope=43.1, time=2.5, size=11, diffusion=30, damping=7843,
                         balance=.61, crossover=1818, factor=3))
CASES = [
    DEFAULTS,
    DEFAULTS | dict(rate=44100),
    # The least sizes at a low rate, where delays get shorter than a block; the other characters and chorus.
    DEFAULTS | dict(rate=16000, chorus_type=1, chorus_depth=100, chorus_rate=4, pre_delay=0,
                    one=DEFAULTS['one'] | dict(type=1, size=4, factor=7, balance=.8),
                    two=DEFAULTS['two'] | dict(type=1, size=4, factor=9, balance=.2)),
]


def seconds_to_steps(seconds, rate):
    return max(1, int(f32(seconds) * f32(rate) + f32(.5)))


def one_pole(frequency, rate):
    return f32(1 - np.exp(-2 * np.pi * float(frequency) / rate)) if .5 * rate > frequency else f32(1)


def low_pass(x, c, state):
    c, out = float(c), np.empty(BLOCK)
    for i in range(BLOCK):
        out[i] = state = c * x[i] + (1 - c) * state
    return out, state


def gate(x):
    return x if np.abs(x).sum() >= 3.2e-6 else np.zeros(BLOCK)


def decibels(level):
    return np.exp(.115129255 * level) if level > -70 else 0


class Ring:
    """Delays are in samples at 44.1 kHz."""

    def __init__(self, rate, longest, delay=0):
        self.scale = f32(rate) / f32(44100)
        self.samples = np.zeros((self.convert(longest) // BLOCK + 2) * BLOCK)
        self.position, self.delay = 0, self.convert(delay)

    def convert(self, delay):
        return int(f32(delay) * self.scale + f32(.5))

    def write(self, x):
        self.samples[self.position:self.position + BLOCK] = x

    def read(self, delay):
        return self.samples[(self.position - delay + np.arange(BLOCK)) % len(self.samples)]

    def advance(self):
        self.position = (self.position + BLOCK) % len(self.samples)

    def run(self, x):
        self.write(x)
        out = self.read(self.delay)
        self.advance()
        return out


class Diffuser:
    LENGTHS = {0: [(3, 11, 17, 31), (5, 7, 23, 37)], 1: [(19, 37, 43, 0), (29, 31, 47, 0)],
               2: [(47, 89, 0, 0), (59, 79, 0, 0)]}
    GAINS, CORNERS = (.5, .45, .4), (140, 85, 10)

    def __init__(self, side, rate, mode, size, amount):
        scale = f32(rate) / f32(44100)
        self.cut, self.state = float(one_pole(self.CORNERS[mode], rate)), 0
        self.stages = []
        for length in self.LENGTHS[mode][side]:
            delay = max(1, int(scale * f32(int(f32(length) * f32(size))) + f32(.5)))
            self.stages.append([np.zeros(delay), self.GAINS[mode] * amount if length else 0])

    def run(self, x):
        if abs(self.state) >= 3.162e-7:
            lows, self.state = low_pass(x, self.cut, self.state)
        else:
            lows = self.cut * x
            self.state = lows[-1]
        out = x - lows
        for stage in self.stages:
            past, gain = stage
            line = np.concatenate([past, np.zeros(BLOCK)])
            for i in range(BLOCK):
                line[len(past) + i] = line[i] * gain + out[i]
                out[i] = line[i] - line[len(past) + i] * gain
            stage[0] = line[BLOCK:]
        return out


class Input:
    def __init__(self, rate, mode, size, amount, pre_delay):
        self.sides = [(Diffuser(s, rate, mode, size, amount), Ring(rate, 44100, int(f32(pre_delay) * f32(44.1))))
                      for s in (0, 1)]

    def run(self, *x):
        return [delay.run(diffuser.run(side)) for (diffuser, delay), side in zip(self.sides, x)]


class Spread:
    def __init__(self, rate, positions, openness, anchors, shape, milliseconds, frequency):
        lower = min(shape // 25, 3)
        weight = shape / 25 - lower
        gains = (1 - weight) * np.array(anchors[lower]) + weight * np.array(anchors[lower + 1])
        self.gains = gains / np.sqrt((gains ** 2).sum())
        self.ring = Ring(rate, 11025)
        spread = f32(int(f32(11025) * (f32(milliseconds) / f32(250))))
        self.delays = [self.ring.convert(int(spread * f32(p))) for p in positions]
        self.damping = [one_pole(f32(20000) - f32(d) * (f32(20000) - f32(frequency)), rate) for d in openness]
        self.states = [0] * len(positions)
        self.echoes = np.zeros((len(positions), BLOCK))

    def run(self, x):
        self.ring.write(gate(x))
        for t, delay in enumerate(self.delays):
            self.echoes[t], self.states[t] = low_pass(self.gains[t] * self.ring.read(delay), self.damping[t],
                                                      self.states[t])
        self.ring.advance()


class Early:
    POSITIONS = [(0, .0981, .1617, .309, .3233, .4557, .4951, .6123, .6397, .7677, .7933, .9217, 1),
                 (.031, .0823, .1967, .2405, .3737, .4107, .521, .5801, .6997, .74, .8542, .9067, .951)]
    DAMPING = (0, 0, .18, .25, .31, .37, .45, .5, .61, .67, .8, .9, 1)
    ANCHORS = [(1, .88, .75, .55, .2, .15, .11, .09, .06, .04, .03, .02, .01),
               (1, .9, .75, .6, .54, .5, .45, .4, .3, .25, .16, .14, .1),
               (1, .96, 1, .98, .96, 1, .91, 1, .94, .977, 1, .945, .99),
               (.2, .223, .275, .295, .325, .395, .48, .51, .59, .615, .65, .707, 1),
               (.045, .058, .105, .125, .2, .211, .35, .365, .55, .6, .7, .79, 1)]
    CROSSING = (3, 6, 8, 10, 12)

    def __init__(self, rate, pre_delay, level, attack, time, slope, size, diffusion):
        self.input = Input(rate, 2, f32(size) * f32(.25), diffusion / 100, pre_delay)
        self.spreads = [Spread(rate, p, self.DAMPING, self.ANCHORS, int(attack), time, slope)
                        for p in self.POSITIONS]
        self.gain = .85 * decibels(level + 2.8238902 * np.log(time + 2.1069345) - 9.064959)

    def run(self, left, right):
        out = []
        for side, x in enumerate(self.input.run(left, right)):
            self.spreads[side].run(x)
            out.append(self.gain * sum(self.spreads[side ^ (t in self.CROSSING)].echoes[t] for t in range(13)))
        return out


class Generator:
    def __init__(self, seed):
        self.words = np.random.RandomState(seed % 2 ** 32)

    def uniform(self):
        return f32(int.from_bytes(self.words.bytes(4), 'little')) * f32(2. ** -32)


class Sinc:
    PHASES = 8192

    def __init__(self):
        x = np.arange(16 * self.PHASES + 1) / self.PHASES - 8
        taps = np.sinc(x) * np.i0(12 * np.sqrt(np.maximum(0, 1 - (x / 8) ** 2)))
        self.taps = taps * self.PHASES / taps.sum()

    def read(self, ring, place):
        phase = int(place * self.PHASES + .5)
        taps = self.taps[-phase % self.PHASES::self.PHASES]
        first = (phase - 8 * self.PHASES + self.PHASES - 1) // self.PHASES
        return taps @ ring[(first + np.arange(len(taps))) % len(ring)]


class Choruser(Ring):
    def __init__(self, rate, longest, inverted, sinc=None):
        super().__init__(rate, longest)
        self.inverted, self.sinc, self.current = inverted, sinc, f32(1)

    def run(self, x, modulator):
        self.write(x)
        margin = 10 if self.sinc else 0
        target = modulator.excursion(self.inverted) * f32(len(self.samples) - margin - 1) + f32(1)
        change = np.clip(target - self.current, f32(-1), f32(1))
        whole = int(self.current)
        base = (self.position - whole - 1 - margin) % len(self.samples)
        first = f32(1) - (self.current - f32(whole))
        step = float(f32(1) - change / f32(BLOCK))
        self.current += change
        out = np.empty(BLOCK)
        for i in range(BLOCK):
            if self.sinc:
                out[i] = self.sinc.read(self.samples, float(first + f32(base)) + i * step)
            else:
                k, fraction = divmod(float(first) + i * step, 1)
                a, b = self.samples[(base + int(k) + np.arange(2)) % len(self.samples)]
                out[i] = (1 - fraction) * a + fraction * b
        self.advance()
        return out


class ChorusModulator:
    def __init__(self, rate, seed, speed, depth, sweeps):
        self.time = f32(4) - f32(3.75) * ((f32(speed) - f32(.25)) / f32(3.75))
        self.steps_a_second, self.sweeps = rate / BLOCK, sweeps
        self.depth = f32(.75 * .25 * 1.25 * depth / 100)
        self.generator = Generator(seed)
        self.position = self.target = self.increment = f32(0)
        self.steps = 0

    def step(self):
        self.steps = max(0, self.steps - 1)
        self.position = self.position + self.increment if self.steps else self.target
        if self.steps == 0:
            chance = self.generator.uniform() * f32(1.0000001)
            if self.sweeps:
                chance = f32(self.target != 1)
            elif abs(chance - self.target) < f32(.4):
                chance = np.clip(chance + f32(-.4 if chance < self.target else .4), f32(0), f32(1))
            self.target = chance
            self.steps = seconds_to_steps(self.time, self.steps_a_second)
            self.increment = (self.target - self.position) / f32(self.steps)

    def excursion(self, inverted):
        return self.depth * (1 - self.position if inverted and not self.sweeps else self.position)


class AllpassModulator:
    def __init__(self, rate, seed):
        self.steps_a_second, self.generator = rate / BLOCK, Generator(seed)
        self.steps, self.value, self.target = 1, f32(1), f32(1)

    def step(self):
        self.steps -= 1
        if self.steps:
            self.value += self.increment
            return self.value
        self.value, self.target = self.target, -self.target
        chance = f32(2) * self.generator.uniform() - f32(1)
        self.steps = seconds_to_steps(f32(1.15) + f32(.15) * chance, self.steps_a_second)
        self.increment = (self.target - self.value) / f32(self.steps)
        return self.value


class Follower:
    def __init__(self, rate, time):
        self.steps_a_second = rate / BLOCK
        self.hold = self.left = max(1, int(min(2, f32(.2) * f32(time)) * f32(self.steps_a_second)))
        self.closing = seconds_to_steps(f32(.6) * f32(time), self.steps_a_second)
        self.smoothing = .5 ** (1 / (self.steps_a_second * .01))
        self.envelope = self.gain = 1

    def step(self, peak):
        """After the impulse the input stays silent, so that the gain only has to fall."""
        self.envelope = min(1, self.smoothing * peak + (1 - self.smoothing) * self.envelope)
        if self.envelope >= .125:
            self.left = self.hold
        else:
            self.left -= 1
        if self.left <= 0:
            self.gain = max(0, self.gain - 1 / self.closing)
        return self.gain


class Tail:
    POSITIONS = [(.04, .123, .311, .452, .633, .773, .91), (0, .143, .326, .53, .69, .877, 1)]
    DAMPING = (0, .2, .35, .5, .66, .8, 1)
    ANCHORS = [(1, .75, .15, .1, .05, .03, .01), (1, .75, .6, .5, .3, .15, .1), (1,) * 7,
               (.2, .275, .325, .5, .6, .65, 1), (.05, .125, .2, .35, .55, .7, 1)]
    # Multi-tap, output, inner length and end of the allpass, then the output taps.
    SECTIONS = [
        (733, 42, 211, 691, (.189, .4, .577, .811, .992, .122, .311, .641, .855), (1, 2, 3)),
        (967, 420, 313, 547, (.209, .383, .6, .772, 1, .275, .545, .69, .914), (205.21999, 207.37, 209.51999)),
        (1249, 840, 67, 409, (.2, .408, .644, .739, .981, .319, .517, .788, .867), (558.90497, 562.005, 565.105)),
        (839, 292, 313, 547, (.211, .4, .57, .774, .994, .119, .306, .629, .864), (441.81903, 446.519, 450.21902)),
        (1567, 138, 1297, 1429, (.2, .37, .607, .822, .971, .331, .508, .731, .909), (1305.91, 1311.21, 1316.51)),
        (523, 24, 131, 499, (.177, .409, .591, .8, .983, .129, .297, .615, .887), (1.3, 2.6, 3.9)),
        (929, 438, 359, 491, (.213, .4, .612, .761, .99, .341, .519, .791, .94), (122.67, 124.57, 126.46999)),
        (1087, 734, 149, 353, (.182, .419, .612, .752, .993, .291, .509, .711, .887), (405.49, 408.79, 412.09)),
        (863, 690, 89, 173, (.216, .4, .545, .813, .977, .111, .321, .709, .888), (530.52997, 534.63, 538.73)),
        (1373, 690, 577, 1181, (.2, .423, .539, .788, .969, .312, .654, .839, .906), (1028.585, 1034.285, 1039.985)),
    ]
    RIGHT = (1, 3, 6, 8)  # output taps of even sections; in odd ones the others
    CHARACTERS = (0, 1, 2, 1, 2, 0, 1, 2, 1, 2)
    OPENNESS = [(0, .1, .4, .6, .8, 1, 1, 1, 1, 1, 1), (0, 0, 0, 0, 0, 0, .15, .25, .4, .75, 1), (0,) * 11]
    INJECTIONS = [(0, 5), (6, 1), (3, None), (None, 4), (2, None), (5, 0), (1, 6), (None, 3), (4, None), (None, 2)]
    # Lattice coefficient, how far it falls in silence, how far it wanders, and the gains of the output taps.
    VARIANTS = [
        (-.38, .1, .04, (.17015, .05535, .11275, .16195, .0902, .19475, .09225, .205, .14145, .041, .041, .041)),
        (.38, .2, .08, (.191, .18718, .1834364, .17976767, .17617232, .17264888, .1691959, .16581199, .16249575)),
        (.35, .5, .15, (.268, .2457565, .22535917, .20665477, .1895028))]
    # Of each type: the variant, and how the loudness depends on size and time.
    TYPES = {'one': [(0, (.173959002, 12.1163797, -2.99028993, 4.49212408, 4.11952209, 51.47995, 2.45927405,
                          .00685731694, 2.15348697)),
                     (1, (.0352179296, -6.57544184, -2.76837301, 2.87387109, -8.29271126, 25.7127304, 2.50574803,
                          .0273058098, 15.0743198))],
             'two': [(2, (-.0233286992, 2.08743, -3.20931411, 8.24083328, 4.50466204, 5.21178913, 2.04651308,
                          5.020351e-13, 4.35429001)),
                     (1, (.0251233093, 2.3979671, -2.40261006, 3.3547039, -.174823999, 20.7433109, 2.09939504,
                          1e-15, 5.83318996))]}

    def __init__(self, which, seeds, case, type, level, envelope, time, size, diffusion, damping, balance, crossover,
                 factor):
        rate, scale = case['rate'], f32(size) * f32(.25)
        variant, loudness = self.TYPES[which][type]
        self.lattice, self.quiet, self.depth, gains = self.VARIANTS[variant]
        self.tap_gains = gains + (0,) * (12 - len(gains))
        self.input = Input(rate, variant, scale, diffusion / 100, case['pre_delay'])
        shape, angle = (24, 0) if which == 'one' else (54, -11.25)
        self.spreads = [Spread(rate, p, self.DAMPING, self.ANCHORS, shape, envelope, 20000) for p in self.POSITIONS]
        self.follower = Follower(rate, time)
        self.allpass = AllpassModulator(rate, seeds[0])
        self.chorus = ChorusModulator(rate, seeds[1], case['chorus_rate'], case['chorus_depth'],
                                      case['chorus_type'] == 1)
        feedback = min(.996, 10 ** (-3 / 55 * scale / time))
        self.high = feedback * (1 - .25 * max(0, 1 - 2 * balance))
        self.low = feedback * (1 - .5 * max(0, balance - .5))
        self.crossover, self.cut = one_pole(crossover, rate), one_pole(10, rate)
        self.last = [0, 0]
        self.signal = np.zeros(BLOCK)
        a, b, c, d, e, f, g, h, i = loudness
        fade = np.exp(-f * time)
        self.gain = 1.414 * decibels(level - (a * size + b) * fade - (c * np.log(size + d) + e) * (1 - fade)
                                     - g * np.log(time + h) - i)
        self.width = np.cos(np.radians(angle)), np.sin(np.radians(angle))

        sinc = Sinc()
        longest = np.ceil(f32(10 + int(f32(rate) / f32(44100) * 1102 + f32(.5))) * f32(44100) / f32(rate))
        self.stages = []
        for k, (multitap, output, inner, end, fractions, lengths) in enumerate(self.SECTIONS):
            ring = lambda length: Ring(rate, 10 * length, int(f32(length) * scale))
            taps = [f32(p) * f32(multitap) for p in fractions] + [f32(p) for p in lengths]
            corner = (f32(.5 * rate) - f32(damping)) * f32(self.OPENNESS[self.CHARACTERS[k]][factor]) + f32(damping)
            stage = dict(multitap=ring(multitap), outer=ring(end - inner), inner=ring(inner), output=ring(output),
                         chorus=Choruser(rate, longest, k % 2 == 1, sinc), to_outer=Choruser(rate, 441, k % 2 == 1),
                         to_output=Choruser(rate, 441, k % 2 == 0), damping=one_pole(corner, rate),
                         states=[0, 0, 0])
            stage['taps'] = [stage['multitap'].convert(int(t * scale)) for t in taps]
            self.stages.append(stage)

    def run(self, left, right):
        openness = self.follower.step(np.abs(left + right).max())
        for spread, x in zip(self.spreads, self.input.run(left, right)):
            spread.run(x)
        wander = self.depth * float(self.allpass.step())
        level = (1 - self.quiet + openness * self.quiet) * self.lattice
        ramps = []
        for odd, target in enumerate(((1 + wander) * level, (1 - wander) * level)):
            ramps.append(self.last[odd] + (target - self.last[odd]) * COUNT / BLOCK)
            self.last[odd] = target
        self.chorus.step()
        out = np.zeros((2, BLOCK))
        for k, stage in enumerate(self.stages):
            self.run_stage(k, stage, ramps[k % 2], out)
        out *= self.gain
        own, other = self.width
        return own * out + other * out[::-1]

    def run_stage(self, k, stage, g, out):
        drop = lambda state, limit: state if abs(state) >= limit else 0
        x, states = gate(self.signal), stage['states']
        lows, states[0] = low_pass(x, self.cut, drop(states[0], 3.162e-7))
        x = gate(stage['chorus'].run(gate(x - lows), self.chorus))
        lows, states[1] = low_pass(x, self.crossover, drop(states[1], 1e-6))
        x = (x - lows) * self.high + lows * self.low
        x, states[2] = low_pass(-x if k == 0 else x, stage['damping'], drop(states[2], 1e-6))
        for spread, tap in zip(self.spreads, self.INJECTIONS[k]):
            if tap is not None:
                x = x + spread.echoes[tap]
        x = gate(x)

        stage['multitap'].write(x)
        for t, delay in enumerate(stage['taps']):
            out[(t in self.RIGHT) ^ (k % 2)] += self.tap_gains[t] * stage['multitap'].read(delay)
        stage['multitap'].advance()

        # Both allpass delays are read before they are written, so they can't be shorter than a block.
        q = np.sqrt(1 - g * g)
        delayed = stage['outer'].read(max(BLOCK, stage['outer'].delay)) / q
        into = x + g * delayed
        nested = stage['inner'].read(max(BLOCK, stage['inner'].delay)) - g * into
        stage['inner'].run(into + g * nested)
        stage['outer'].run(stage['to_outer'].run(nested * q, self.chorus))
        self.signal = stage['output'].run(stage['to_output'].run(delayed - g * into, self.chorus))


def respond(case, seconds):
    """To an impulse of 0.5 on the left and one of -0.25 on the right, seven samples later."""
    rate, seed = case['rate'], 42
    parts = [Early(rate, case['pre_delay'], **case['early']),
             Tail('one', (seed, seed + 0x7FFFF), case, **case['one']),
             Tail('two', (seed + 0x7FFFFFFF, seed - 0x7FF80002), case, **case['two'])]
    blocks = int(seconds * rate) // BLOCK
    x = np.zeros((2, blocks * BLOCK))
    x[0, 0], x[1, 7] = .5, -.25
    out = [np.zeros((2, BLOCK))]  # the latency
    for b in range(blocks - 1):
        out.append(sum(np.array(part.run(*x[:, b * BLOCK:(b + 1) * BLOCK])) for part in parts))
    return np.concatenate(out, axis=1)


if __name__ == '__main__':
    GROUP = 256
    print('// Written by ReverbModel.py: for each case, both channels in groups of 256 samples, each sample times its')
    print('// place in the group from 1 on, summed up.')
    for settings in CASES:
        response = respond(settings, 1.5)
        response = response[:, :response.shape[1] // GROUP * GROUP].reshape(2, -1, GROUP) @ (1 + np.arange(GROUP))
        print('{')
        for channel in response:
            print(textwrap.fill('{' + ', '.join(f'{value:.5e}f' for value in channel) + '},', 110))
        print('},')
