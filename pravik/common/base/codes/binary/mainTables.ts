// What stands at the top level of a presentation binary, by the type of its record. A number once used keeps its
// meaning for good: append, never renumber.

export const c_oMainTables = {
  Core: 1,
  App: 2,
  CustomProperties: 3,
  PresProps: 4,
  Themes: 5,
  SlideMasters: 6,
  SlideLayouts: 7,
  Slides: 8,
  NotesSlides: 9,
  NotesMasters: 10,
  /** To each master, its theme and its layouts. */
  MasterInfo: 11,
  TableStyles: 12,
  Presentation: 13,
  /** To each slide, its layout and its notes page. */
  SlideInfo: 14,
  PackageParts: 15,
  CommentAuthors: 16,
  ViewProps: 17,
  /** The macros that the editor keeps with the document: their text in UTF-8. */
  Macros: 18,
} as const;
