// What is written of a PDF file that was changed. The numbers stand in one stream between the editor and what makes the
// file of it: nothing else keeps them.

/** The commands of `KwePDF`. */
export const PdfCommandType = {
  /** A page of the file goes: its place. */
  removePage: 1,
  /** A page moves: from its place to another one. */
  movePage: 2,
  /** A page comes: its place. */
  addPage: 3,
  /** What follows is for a page: its place. */
  editPage: 4,
  /** A field gets a value. */
  setField: 5,
  /** An annotation that is a figure gets its outline. */
  setNote: 6,
  /** The drawings of a page: their place among the pages that were recorded. */
  addDrawings: 7,
  /** What the file says about itself: a key of its information, and a text. */
  setInfo: 8,
  /** What follows is for a page before it comes from another file: the place of the file, and that of the page there. */
  editSource: 9,
  /** Annotations go, with the answers to them: how many, and their places. */
  removeNotes: 10,
  /** Words of a page are marked, and something is said of them: a record, as JSON. */
  addRemark: 11,
  /** A remark says something else: its place, and the text. */
  setRemark: 12,
  /** A field comes: a record, as JSON. */
  addField: 13,
  /** Somebody answers a remark: its place, and a record, as JSON. */
  answerRemark: 14,
} as const;
