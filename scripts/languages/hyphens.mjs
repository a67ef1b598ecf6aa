// Where words of further languages are divided, whose authors ask more of who passes that on than to name them: the
// language, the licence, and whose work it is. Like the dictionaries, each is a file of its own; whoever cannot pass one on
// takes its line out.
export const hyphens = [
  ['cs', 'GPL-2.0', 'Copyright (C) 1995 Pavel Ševeček'],
  ['hy', 'LGPL-3.0', 'Copyright (C) 2010 Sahak Petrosyan'],
  ['id', 'GPL-2.0', 'Copyright (C) 1996, 1997 Jörg Knappen, Terry Mart'],
  ['lv', 'LGPL-2.1', 'Copyright (C) 2004-2005 Janis Vilims'],
  ['sk', 'GPL-2.0', 'Copyright (C) 1992 Jana Chlebíková'],
];
