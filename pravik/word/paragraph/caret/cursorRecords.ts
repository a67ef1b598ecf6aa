import { selectionflag_Common } from '../../document/elementTypes.ts';

/** Where the cursor is: the paragraph's item; the rest of the way is kept by the items. */
export class ParagraphCurPos {
  ContentPos = 0;
  /** The caret on the page. */
  X = 0;
  Y = 0;
  /** The column and the height that moves from line to line aim at. */
  RealX = 0;
  RealY = 0;
  /** Where two lines meet, the one that the caret is on; -1 when nobody has said. */
  Line = -1;
  Range = -1;
  PagesPos = 0;
}

/** From the item where the selection began to the one where it ends. */
export class ParagraphSelection {
  Use = false;
  /** It is being made with the mouse. */
  Start = false;
  StartPos = 0;
  EndPos = 0;
  Flag = selectionflag_Common;
  /** The ends were placed inside this paragraph; else the selection goes on beyond it. */
  StartManually = true;
  EndManually = true;
  /** How far from the start it ended when the pointer had chosen whole words, each with the spaces behind it. */
  EndOfWords: number | null = null;
  /** It began behind the paragraph mark. */
  StartBehindEnd = false;
  StartLine = -1;
  StartRange = -1;
  EndLine = -1;
  EndRange = -1;
}
