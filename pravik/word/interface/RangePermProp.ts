/** What may be edited where the cursor is, in a document that is closed otherwise. */
export class RangePermProp {
  editText = false;
  editParagraph = false;
  insertObject = false;
}
