// Whatever a file says goes back into it, but for this: what a program notes for itself alone, or makes anew each time.

type Reasons = Readonly<Record<string, readonly string[]>>;

/** Elements and attributes. Those of editing sessions that begin with "w:rsid" stand on every run: no tree has them. */
const names: Reasons = {
  'marks of editing sessions': [
    ...[
      'w:rsids',
      'w:rsid',
      'wp14:editId',
      'wp14:anchorId',
      'xr:uid',
      'xr2:uid',
      'xr3:uid',
      'xr6:uid',
      'xr9:uid',
      'xr10:uid',
    ],
    ...['xr:revisionPtr', 'xr6:documentId', 'xr6:coauthVersionLast', 'xr6:coauthVersionMax'],
  ],
  'marks of a spelling check, which every program makes anew': ['w:proofErr', 'dirty', 'err', 'smtClean'],
  'where pages ended in another program': ['w:lastRenderedPageBreak'],
  'measured fonts of another computer': ['x14ac:dyDescent', 'x14ac:knownFonts'],
  'the folder of the file on the computer of its author': ['x15ac:absPath'],
  'what an older program took words for; its text stays': ['w:smartTag', 'w:smartTagPr'],
  'counts what follows': ['count', 'uniqueCount', 'spans', 'dimension'],
  'the text itself tells of its blanks': ['xml:space'],
  'the pivot table that somebody looked at last, which a relationship to it would bring back twice': ['pivotSelection'],
};

/** Parts, by the kind of relationship to them. */
const relations: Reasons = {
  'the order of the last calculation, made anew by each program': ['calcChain'],
  'shows the file as it was before the edit': ['thumbnail'],
  'a signature holds for the file that was signed': ['origin', 'signature', 'certificate'],
  'a twin of the styles for one older program': ['stylesWithEffects'],
  'who changed what in a shared workbook: of no use without the rest of it': ['revisionHeaders', 'usernames'],
};

const leftNames = new Set(Object.values(names).flat());
const leftRelations = new Set(Object.values(relations).flat());

export const isLeftOut = (name: string): boolean => leftNames.has(name);
export const isRelationLeftOut = (kind: string): boolean => leftRelations.has(kind);
