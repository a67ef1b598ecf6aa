import { interfaceRecord } from '../../common/base/records/interfaceRecord.ts';
import type { kwe_CColor } from '../../common/format/interface/kwe_CColor.ts';

export class kwe_CTextFontFamily extends interfaceRecord({ Name: '', Index: -1 }) {}

/** How text looks. What is undefined differs within the selection. */
export class kwe_CTextPr extends interfaceRecord({
  Bold: undefined as boolean | undefined,
  Italic: undefined as boolean | undefined,
  Underline: undefined as boolean | undefined,
  Strikeout: undefined as boolean | undefined,
  DStrikeout: undefined as boolean | undefined,
  SmallCaps: undefined as boolean | undefined,
  Caps: undefined as boolean | undefined,
  FontFamily: null as kwe_CTextFontFamily | null,
  /** In points. */
  FontSize: undefined as number | undefined,
  /** A `vertalign_` number. */
  VertAlign: undefined as number | undefined,
  Color: undefined as kwe_CColor | undefined,
  /** Null for text without a highlight. */
  HighLight: undefined as kwe_CColor | null | undefined,
  /** The number of the language. */
  Lang: undefined as number | undefined,
}) {}
