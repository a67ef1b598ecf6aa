import { interfaceRecord } from '../../common/base/records/interfaceRecord.ts';
import type { CBullet } from '../../common/format/bullets/CBullet.ts';
import { kwe_CColor } from '../../common/format/interface/kwe_CColor.ts';
import type { kwe_CTextPr } from './textRecords.ts';

// Settings of paragraphs for the interface. Lengths are millimetres. What is undefined differs within the selection, and
// is left alone when a record is applied.

type Maybe<T> = T | undefined;

export class kwe_CParagraphInd extends interfaceRecord({
  Left: undefined as Maybe<number>,
  Right: undefined as Maybe<number>,
  /** Negative for a line that hangs out. */
  FirstLine: undefined as Maybe<number>,
  /** Where the line begins that stands furthest out, for showing it. */
  Start: undefined as Maybe<number>,
  /**
   * `Left` is where the line begins that stands furthest out, and each paragraph adds what its first line hangs out by.
   * Without `Left`, each begins where it did.
   */
  IsStart: undefined as Maybe<boolean>,
}) {}

export class kwe_CParagraphSpacing extends interfaceRecord({
  /** A multiple of single lines, or a length, as the rule says. */
  Line: undefined as Maybe<number>,
  /** A `linerule_` number. */
  LineRule: undefined as Maybe<number>,
  Before: undefined as Maybe<number>,
  After: undefined as Maybe<number>,
}) {}

const border = {
  /** 1 for a line, 0 for none. */
  Value: undefined as Maybe<number>,
  /** The place of the kind of line in `borderKinds`; open for a single one. */
  Kind: undefined as Maybe<number>,
  Size: undefined as Maybe<number>,
  Space: undefined as Maybe<number>,
  Color: undefined as Maybe<kwe_CColor>,
};

/** A border; made from another one, its copy. */
export class kwe_CTextBorder extends interfaceRecord(border) {
  constructor(other?: Partial<typeof border> | null) {
    super();
    if (!other) return;
    const { Value, Kind, Size, Space, Color } = other;
    Object.assign(this, { Value, Kind, Size, Space, Color: Color && Object.assign(new kwe_CColor(), Color) });
  }
}

type Side = Maybe<kwe_CTextBorder>;

export class CBorders extends interfaceRecord({
  Left: undefined as Side,
  Top: undefined as Side,
  Right: undefined as Side,
  Bottom: undefined as Side,
  /** Between paragraphs. */
  Between: undefined as Side,
  /** Within tables. */
  InsideV: undefined as Side,
  InsideH: undefined as Side,
}) {}

/** A tab stop: a `tab_` number, its place, and what fills the way to it, a `c_oKweTabLeader` number. */
export interface TabStop {
  readonly Pos: number;
  readonly Value: number;
  readonly Leader: number;
}

export class kwe_CParagraphTabs extends interfaceRecord({
  Tabs: [] as readonly TabStop[],
  /** They come to those that each paragraph has, rather than in their place. */
  IsAdded: false,
}) {}

/** What a paragraph's label is: bullets, numbers, or none. */
export type ListKind = 'bullet' | 'number' | 'none';

/** The outline level of what is no heading. */
export const bodyTextLevel = 9;

export class kwe_CParagraphProperty extends interfaceRecord({
  Ind: undefined as Maybe<kwe_CParagraphInd>,
  Spacing: null as unknown as kwe_CParagraphSpacing,
  /** An `align_` number. */
  Jc: undefined as Maybe<number>,
  KeepLines: undefined as Maybe<boolean>,
  KeepNext: undefined as Maybe<boolean>,
  PageBreakBefore: undefined as Maybe<boolean>,
  WidowControl: undefined as Maybe<boolean>,
  ContextualSpacing: undefined as Maybe<boolean>,
  OutlineLvl: undefined as Maybe<number>,
  RtlDirection: undefined as Maybe<boolean>,
  Brd: undefined as Maybe<CBorders>,
  /** The colour behind the text; null for none. */
  Shade: undefined as Maybe<kwe_CColor | null>,
  Tabs: undefined as Maybe<kwe_CParagraphTabs>,
  /** The distance of the tab stops that stand where a paragraph sets none. */
  DefaultTab: undefined as Maybe<number>,
  ListKind: undefined as Maybe<ListKind>,
  /** What the first paragraph of such a list has in front. */
  ListLabel: undefined as Maybe<string>,
  /** Of text on slides: its bullet or number. Of a record that is applied, the parts that change. */
  Bullet: undefined as Maybe<CBullet>,
  StyleName: undefined as Maybe<string>,
  Strikeout: undefined as Maybe<boolean>,
  DStrikeout: undefined as Maybe<boolean>,
  Superscript: undefined as Maybe<boolean>,
  Subscript: undefined as Maybe<boolean>,
  SmallCaps: undefined as Maybe<boolean>,
  AllCaps: undefined as Maybe<boolean>,
  /** The distance of letters beyond the usual one, and how far they are raised. */
  TextSpacing: undefined as Maybe<number>,
  Position: undefined as Maybe<number>,
  /** What can be done at the cursor. */
  CanAddDropCap: undefined as Maybe<boolean>,
  CanAddImage: undefined as Maybe<boolean>,
  /** Whether the content controls around what is selected let their text be changed, and themselves be removed. */
  CanEditBlockCC: undefined as Maybe<boolean>,
  CanDeleteBlockCC: undefined as Maybe<boolean>,
  CanEditInlineCC: undefined as Maybe<boolean>,
  CanDeleteInlineCC: undefined as Maybe<boolean>,
}) {
  constructor() {
    super();
    this.Spacing = new kwe_CParagraphSpacing();
  }
}

/** The formatting at the cursor. */
export class kwe_CTextProp {
  constructor(
    private readonly textPr: kwe_CTextPr,
    private readonly paraPr: kwe_CParagraphProperty,
  ) {}

  get_TextPr(): kwe_CTextPr {
    return this.textPr;
  }
  get_ParaPr(): kwe_CParagraphProperty {
    return this.paraPr;
  }
}
