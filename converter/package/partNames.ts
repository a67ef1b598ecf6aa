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
  [/(^|\/)slides\//, 'a slide'],
  [/(^|\/)notesSlides\//, 'the notes of a slide'],
  [/(^|\/)slideMasters\//, 'a slide master'],
  [/(^|\/)slideLayouts\//, 'a slide layout'],
  [/(^|\/)worksheets\//, 'a sheet'],
  [/^word\/document\d*\.xml$|^content\.xml$/, 'the text'],
  [/^WordDocument$/, 'the text'],
  [/^PowerPoint Document$|^ppt\/presentation\.xml$/, 'the presentation'],
  [/^(Workbook|Book)$|^xl\/workbook\.xml$/, 'the workbook'],
];

/** What is said of a part that is not there to its end. */
export function endsEarly(path: string): string {
  const name = namePart(path);
  return `${name} ${/^the \w+s\b/.test(name) ? 'end' : 'ends'} early`;
}

/** A part as it is named to somebody who opens the file. */
export function namePart(path: string): string {
  const plain = path.replace(/^\//, '');
  return names.find(([pattern]) => pattern.test(plain))?.[1] ?? `the part ${plain}`;
}
