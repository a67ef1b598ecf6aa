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
} as const;
