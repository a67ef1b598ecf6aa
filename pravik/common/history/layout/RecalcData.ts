import type {
  historyitem_recalctype_Drawing,
  historyitem_recalctype_Flow,
  historyitem_recalctype_FromStart,
  historyitem_recalctype_HdrFtr,
  historyitem_recalctype_Inline,
  historyitem_recalctype_NotesEnd,
} from '../../base/codes/historyItems.ts';
import type { ObjectWithId } from '../../base/services.ts';

/** A list and a level of it; without a level, all of them. */
export interface NumberingReference {
  NumId?: string | null;
  Lvl?: number | null;
}

/** Which paragraphs of the document are asked for: all, those of some styles, or those of a list. */
export interface ParagraphSelector {
  All?: boolean;
  Style?: boolean;
  StylesId?: readonly string[];
  Numbering?: boolean;
  NumPr?: NumberingReference;
}

/** What a changed object asks the layout for. */
export type RecalcEntry =
  /** Lay out again from a top-level element on. */
  | { Type: typeof historyitem_recalctype_Inline; Data: { Pos: number; PageNum: number } }
  /** Lay out everything anew, with nothing kept from before. */
  | { Type: typeof historyitem_recalctype_FromStart }
  /** Lay out again the notes behind the end of the text, from a page on. */
  | { Type: typeof historyitem_recalctype_NotesEnd; PageNum: number }
  | { Type: typeof historyitem_recalctype_Flow; Data: object }
  | { Type: typeof historyitem_recalctype_HdrFtr; Data: object }
  /** One drawing, or all of them; in a presentation also a changed theme and the first slide concerned. */
  | {
      Type: typeof historyitem_recalctype_Drawing;
      Object?: ObjectWithId;
      All?: boolean;
      ThemeInfo?: object;
      SlideMinIdx?: number;
    };

/** A layout request: what changes have touched. */
export class RecalcData {
  /** The first top-level element to lay out again and its page; −1 where the main text needs nothing. */
  Inline = { Pos: -1, PageNum: 0 };
  /** The last top-level element that has changed; −1 for none. */
  LastPos = -1;
  /** Floating objects to lay out again. */
  Flow: object[] = [];
  HdrFtr: object[] = [];
  /** All drawings, or those whose ids are the keys of the map. */
  Drawings = {
    All: false,
    Map: {} as Record<string, object>,
    ThemeInfo: null as object | null,
    SlideMinIdx: null as number | null,
  };
  /** The ids of tables whose grid may have changed. */
  Tables: Record<string, true> = {};
  /** The ids of lists whose paragraphs must be refreshed. */
  NumPr: Record<string, true> = {};
  /** Paragraphs were refreshed because others of their list have changed. */
  IsListRefreshed = false;
  /** The notes at the end of the document change, from this page on. */
  NotesEnd = false;
  NotesEndPage = 0;
  /** False while the history itself refreshes lists: they ask for nothing more. */
  Update = true;
  ChangedStyles: Record<string, object> = {};
  /** List id, then level: the numbering object that changed. */
  ChangedNums: Record<string, Record<number, object>> = {};
  /** Lines must be counted again. */
  LineNumbers = false;
  /** What the layout keeps between two runs is of no use any more. */
  ResetCache = false;
  /** Every paragraph of the document, once somebody has asked. */
  AllParagraphs: readonly object[] | null = null;
}
