/** What people call the parts of office files, by their paths. */
const names: readonly (readonly [path: RegExp, name: string])[] = [
  [/(^|\/)media\/|^Pictures\//, 'a picture'],
  [/(^|\/)embeddings\//, 'an embedded object'],
  [/\.rels$/, 'the list of what belongs together'],
  [/^\[Content_Types\]/, 'the list of parts'],
  [/(^|\/)header\d*\.xml$/, 'a header'],
  [/(^|\/)footer\d*\.xml$/, 'a footer'],
  [/(^|\/)(footnotes|endnotes)\d*\.xml$/, 'the notes'],
  [/(^|\/)comments?\w*\.xml$/, 'the comments'],
  [/(^|\/)styles\d*\.xml$/, 'the styles'],
  [/(^|\/)numbering\d*\.xml$/, 'the lists'],
  [/(^|\/)settings\d*\.xml$/, 'the settings'],
  [/(^|\/)theme\d*\.xml$/, 'the theme'],
  [/(^|\/)sharedStrings\d*\.xml$/, 'the texts of the cells'],
  [/(^|\/)charts\//, 'a chart'],
  [/(^|\/)drawings\//, 'a drawing'],
  [/(^|\/)tables\//, 'the settings of a table'],
  [/(^|\/)pivotTables\//, 'the settings of a pivot table'],
  [/(^|\/)slides\//, 'a slide'],
  [/(^|\/)notesSlides\//, 'the notes of a slide'],
  [/(^|\/)slideMasters\//, 'a slide master'],
  [/(^|\/)slideLayouts\//, 'a slide layout'],
  [/(^|\/)worksheets\//, 'a sheet'],
  [/^word\/document\d*\.xml$|^content\.xml$/, 'the text'],
  [/^WordDocument$/, 'the text'],
  [/^PowerPoint Document$/, 'the presentation'],
  [/^ppt\/presentation\.xml$/, 'the list of slides'],
  [/^(Workbook|Book)$/, 'the workbook'],
  [/^xl\/workbook\.xml$/, 'the list of sheets'],
];

/** What happens to parts, said of one thing and of several. */
const events = {
  isDamaged: ['is damaged', 'are damaged'],
  isLeftOut: ['is damaged and left out', 'are damaged and left out'],
  isLost: ['is lost', 'are lost'],
  endsEarly: ['ends early', 'end early'],
} as const;

const sayOf = (name: string, event: keyof typeof events): string =>
  `${name} ${events[event][/^the \w+s\b/.test(name) ? 1 : 0]}`;

/** Says what has happened to a part. */
export const tellOfPart = (path: string, event: keyof typeof events): string => sayOf(namePart(path), event);

/** Says that a part is missing, where it is one that people have a name for: nobody misses the others. */
export function tellOfLostPart(path: string): string | undefined {
  const name = usualName(path);
  return name && sayOf(name, 'isLost');
}

const usualName = (path: string): string | undefined =>
  names.find(([pattern]) => pattern.test(path.replace(/^\//, '')))?.[1];

/** A part as it is named to somebody who opens the file. */
export const namePart = (path: string): string => usualName(path) ?? `the part ${path.replace(/^\//, '')}`;
