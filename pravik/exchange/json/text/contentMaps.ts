import { methodsOf } from '../../../common/base/methods.ts';
import { CParagraphBookmark } from '../../../word/annotations/CParagraphBookmark.ts';
import { ParaComment } from '../../../word/annotations/ParaComment.ts';
import type { CBlockLevelSdt } from '../../../word/controls/CBlockLevelSdt.ts';
import type { CDocumentContentElementBase } from '../../../word/document/CDocumentContentElementBase.ts';
import type { CComplexField } from '../../../word/fields/CComplexField.ts';
import type { ParaFieldChar } from '../../../word/fields/ParaFieldChar.ts';
import { allItems } from '../../../word/paragraph/items/itemWalks.ts';
import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import type { ParaRun } from '../../../word/run/ParaRun.ts';
import type { DocumentPosition } from '../../../word/sections/CompareDocumentPositions.ts';
import type { CTable } from '../../../word/table/CTable.ts';
import type { WriterToJSON } from '../WriterToJSON.ts';
import { isRangeMark, noteRange } from './marks.ts';
import type { KnownControls } from './surroundings.ts';

/** Which ends of a comment or of a bookmark stand in a piece of content. */
export class Ends {
  start = false;
  end = false;
  isWhole(): boolean {
    return this.start && this.end;
  }
}
export type Marks = Map<string, Ends>;

/** What is true of a whole piece of content while it is written. */
export interface ContentMaps {
  /** The fields whose ends are written. */
  readonly fields: ReadonlySet<CComplexField>;
  readonly comments: Marks;
  readonly bookmarks: Marks;
  /** What people may edit, and what was moved. */
  readonly ranges: Marks;
  /** Controls around cells and blocks, by their numbers. */
  readonly controls: KnownControls;
  /** The fields whose codes are open where the writer is. */
  readonly codes: CComplexField[];
}

type Blocks = readonly CDocumentContentElementBase[];

/** All paragraphs of blocks, in their order, those of tables and controls among them. */
function* paragraphsOf(elements: Blocks): Generator<Paragraph> {
  for (const element of elements) {
    if (element.IsParagraph()) yield element as Paragraph;
    else if (element.IsTable())
      for (const row of (element as CTable).Content)
        for (const cell of row.Content) yield* paragraphsOf(cell.Content.Content);
    else if (element.IsBlockLevelSdt()) yield* paragraphsOf((element as CBlockLevelSdt).Content.Content);
  }
}

function note(map: Marks, id: string, isStart: boolean): void {
  const ends = map.get(id) ?? new Ends();
  map.set(id, ends);
  ends[isStart ? 'start' : 'end'] = true;
}

const isFieldChar = (element: object): element is ParaFieldChar =>
  (element as { IsFieldChar(): boolean }).IsFieldChar();

/** What a piece of content carries: the styles that it refers to, and marks and fields that are whole in it. */
export const contentMaps = methodsOf<WriterToJSON>()({
  AddWordStyleForWrite(id: string): string | undefined {
    const style = this.document?.Styles?.Get(id);
    if (!style) return undefined;
    const known = this.collectStyle(style);
    if (known)
      for (const other of [style.BasedOn, style.Next, style.Link])
        if (other && !this.stylesForWrite!.styles.has(other)) this.AddWordStyleForWrite(other);
    return style.GetId();
  },
  AddTableStyleForWrite(id: string): string | undefined {
    const style = (this.document?.Styles ?? this.presentation?.globalTableStyles)?.Get(id);
    if (!style) return undefined;
    this.collectStyle(style);
    return this.tableStyleName(style.GetId());
  },

  tableStyleName(id: string): string {
    return this.presentation?.tableStyleGuids[id] ?? id;
  },

  GetMapCommentsInfo(elements: Blocks, map: Marks = new Map()): Marks {
    for (const paragraph of paragraphsOf(elements))
      for (const item of allItems(paragraph.Content))
        if (item instanceof ParaComment) note(map, item.CommentId, item.Start);
    return map;
  },
  /** Tables of contents lead to bookmarks, wherever in a paragraph these stand. */
  GetMapBookmarksInfo(elements: Blocks, map: Marks = new Map()): Marks {
    for (const paragraph of paragraphsOf(elements))
      for (const item of allItems(paragraph.Content))
        if (item instanceof CParagraphBookmark) note(map, item.BookmarkId, item.Start);
    return map;
  },
  rangesOf(elements: Blocks): Marks {
    const map: Marks = new Map();
    for (const paragraph of paragraphsOf(elements)) {
      for (const item of allItems(paragraph.Content)) if (isRangeMark(item)) note(map, ...noteRange(item));
      for (const element of paragraph.GetParaEndRun()?.Content ?? [])
        if (isRangeMark(element)) note(map, ...noteRange(element));
    }
    return map;
  },
  mapsOf(
    elements: Blocks,
    fields?: readonly CComplexField[] | null,
    comments?: Marks | null,
    bookmarks?: Marks | null,
    hasAllFields = false,
  ): ContentMaps {
    return {
      fields: new Set(fields ?? this.GetComplexFieldsToSave(elements, null, null, hasAllFields)),
      comments: comments ?? this.GetMapCommentsInfo(elements),
      bookmarks: bookmarks ?? this.GetMapBookmarksInfo(elements),
      ranges: this.rangesOf(elements),
      controls: new Map(),
      codes: [],
    };
  },

  /** 1 where the first place lies before the other one or can't be compared with it, -1 behind it, 0 at the same. */
  private_checkRelativePos(first?: DocumentPosition | null, second?: DocumentPosition | null): number {
    if (!Array.isArray(first)) return 1;
    if (!Array.isArray(second)) return -1;
    for (let depth = 0; depth < Math.min(first.length, second.length); depth++) {
      const [one, other] = [first[depth], second[depth]];
      if (!one || !other || one.Class !== other.Class || one.Position < other.Position) return 1;
      if (one.Position > other.Position) return -1;
    }
    return 0;
  },
  /** The first field of a run, where all of it stands there. */
  GetComplexFieldToSave(run: ParaRun): CComplexField[] {
    const field = run.Content.find(isFieldChar)?.GetComplexField();
    const isWithin = field && [field.GetBeginChar(), field.GetEndChar()].every((char) => char?.GetRun() === run);
    return isWithin ? [field] : [];
  },
  /** Fields that begin and end in the content; of a whole document all. */
  GetComplexFieldsToSave(
    elements: Blocks,
    _comments?: unknown,
    _bookmarks?: unknown,
    hasAllFields = false,
  ): CComplexField[] {
    const paragraphs = new Set(paragraphsOf(elements));
    const fields = new Set([...paragraphs].flatMap((paragraph) => paragraph.GetAllFields(false)));
    const isWithin = (char: ParaFieldChar | null): boolean => {
      const paragraph = char?.GetParagraph();
      return paragraph !== null && paragraph !== undefined && paragraphs.has(paragraph);
    };
    return [...fields].filter(
      (field) => hasAllFields || (isWithin(field.GetBeginChar()) && isWithin(field.GetEndChar())),
    );
  },
});
