// Nothing of its own: the libraries that are linked whole make up the plug-in.
