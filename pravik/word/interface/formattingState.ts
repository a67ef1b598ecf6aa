/*
 * Translates the model's text, border, shading and paragraph formatting into new records that the
 * interface can read and change. Text, borders and shades all get their colours through one
 * helper, which needs the owner for its theme and colour map. The paragraph conversion gathers
 * indents, spacing, borders, shade and tab stops into one record; text effects are added to such a
 * record in a separate call. An undefined setting stays undefined on the way, which the records
 * read as differing within the selection.
 */
import { fontslot_ASCII } from '../../common/base/codes/fontSlots.ts';
import {
  c_oKweShd,
  c_oKweTabLeader,
  highlight_None,
  vertalign_SubScript,
  vertalign_SuperScript,
} from '../../common/base/codes/textFormatting.ts';
import type { CUniFill } from '../../common/format/fills/CUniFill.ts';
import { CSolidFill } from '../../common/format/fills/fillKinds.ts';
import { CreateKweColor, CreateKweColorCustom, type kwe_CColor } from '../../common/format/interface/kwe_CColor.ts';
import type { CDocumentBorder } from '../../common/formatting/CDocumentBorder.ts';
import type { CDocumentColor } from '../../common/formatting/CDocumentColor.ts';
import type { CDocumentShd } from '../../common/formatting/CDocumentShd.ts';
import type { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import type { CParaTabs } from '../../common/formatting/paragraph/CParaTabs.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { ThemeOwner } from '../../common/formatting/themeColors.ts';
import {
  CBorders,
  kwe_CParagraphInd,
  kwe_CParagraphProperty,
  kwe_CParagraphTabs,
  kwe_CTextBorder,
} from './paragraphRecords.ts';
import { kwe_CTextFontFamily, kwe_CTextPr } from './textRecords.ts';

// The formatting of the model as the interface shows it.

const plainColor = ({ r, g, b, Auto }: CDocumentColor): kwe_CColor => CreateKweColorCustom(r, g, b, Auto);

/** A colour of the theme as its place in the palette, any other by its channels. */
function colorOf(
  fill: CUniFill | null | undefined,
  color: CDocumentColor | null | undefined,
  owner: ThemeOwner,
): kwe_CColor | undefined {
  // Only a solid fill can be shown as one colour, and it is checked against the owner's theme and
  // colour map before its colour is read. Any other fill falls through to the plain colour; with
  // neither, the result is undefined.
  if (fill?.fill instanceof CSolidFill) {
    fill.check(owner.Get_Theme(), owner.Get_ColorMap());
    return CreateKweColor(fill.fill.color);
  }
  return color ? plainColor(color) : undefined;
}

export function textRecordOf(textPr: CTextPr, owner: ThemeOwner): kwe_CTextPr {
  const record = new kwe_CTextPr();
  const { Bold, Italic, Underline, Strikeout, DStrikeout, SmallCaps, Caps, FontSize, VertAlign, HighLight } = textPr;
  Object.assign(record, { Bold, Italic, Underline, Strikeout, DStrikeout, SmallCaps, Caps, FontSize, VertAlign });
  // The font of the ASCII slot stands for the whole text. Without one, `FontFamily` keeps the
  // record's null.
  const font = textPr.GetFontFamily(fontslot_ASCII);
  if (font) {
    record.FontFamily = new kwe_CTextFontFamily();
    record.FontFamily.Name = font;
  }
  record.Color = colorOf(textPr.Unifill, textPr.Color, owner);
  // Three cases stay apart: `highlight_None` becomes null for no highlight, undefined passes
  // through the `&&`, and a colour is converted. The code has to be tested first, because it is
  // not a colour with channels to read.
  record.HighLight = HighLight === highlight_None ? null : HighLight && plainColor(HighLight);
  record.Lang = textPr.Lang.Val;
  return record;
}

export function borderOf(border: CDocumentBorder | null | undefined, owner: ThemeOwner): kwe_CTextBorder | undefined {
  if (!border) return undefined;
  const { Value, Kind, Size, Space } = border;
  return new kwe_CTextBorder({ Value, Kind, Size, Space, Color: colorOf(border.Unifill, border.Color, owner) });
}

export const shadeOf = (shd: CDocumentShd | undefined, owner: ThemeOwner): kwe_CColor | null | undefined => {
  const color = shd?.Get_Color(owner);
  // Without a shade the answer is undefined, but a shade whose colour is missing or automatic
  // gives null, which the record reads as no colour behind the text.
  if (!shd || !color || color.Auto) return shd && null;
  // Without a pattern, one of the two colours is all that is seen.
  const fill = shd.Value === c_oKweShd.Clear ? (shd.ThemeFill ?? (shd.Fill ? undefined : shd.Unifill)) : undefined;
  // `ThemeFill` goes first; a `Fill` without it leaves `fill` undefined, so the channels of
  // `color` are used, and `Unifill` counts only when both are absent. With a pattern, `color` is
  // used as it came.
  return colorOf(fill, color, owner);
};

function tabsOf({ Tabs }: CParaTabs): kwe_CParagraphTabs {
  const record = new kwe_CParagraphTabs();
  // The filter has to run before the mapping, since the non-null assertions on `Pos` and `Value`
  // rest on it. Stops that only clear an inherited one are left out.
  record.Tabs = Tabs.filter((tab) => tab.IsValid() && !tab.IsClear()).map(({ Pos, Value, Leader }) => ({
    Pos: Pos!,
    Value: Value!,
    Leader: Leader ?? c_oKweTabLeader.None,
  }));
  return record;
}

/** The settings of paragraphs have some of their text's, too. */
export function addTextEffects(record: kwe_CParagraphProperty, textPr: CTextPr): void {
  const { Strikeout, DStrikeout, SmallCaps, Caps: AllCaps, VertAlign, Spacing: TextSpacing, Position } = textPr;
  // `Spacing` of the text goes in as `TextSpacing`, because the record's own `Spacing` holds the
  // distances of lines and paragraphs and would be overwritten.
  Object.assign(record, { Strikeout, DStrikeout, SmallCaps, AllCaps, TextSpacing, Position });
  // Leaving early keeps both flags as they were. Otherwise both are set: superscript gives true
  // and false, and a value that is neither gives false twice.
  if (VertAlign === undefined) return;
  record.Superscript = VertAlign === vertalign_SuperScript;
  record.Subscript = VertAlign === vertalign_SubScript;
}

export function paragraphRecordOf(paraPr: CParaPr, owner: ThemeOwner): kwe_CParagraphProperty {
  const record = new kwe_CParagraphProperty();
  const { Jc, KeepLines, KeepNext, PageBreakBefore, WidowControl, ContextualSpacing, OutlineLvl, Bidi } = paraPr;
  const flags = { KeepLines, KeepNext, PageBreakBefore, WidowControl, ContextualSpacing };
  Object.assign(record, { Jc, OutlineLvl, RtlDirection: Bidi, ...flags });
  const { Left, Right, FirstLine } = paraPr.Ind;
  record.Ind = Object.assign(new kwe_CParagraphInd(), { Left, Right, FirstLine, Start: paraPr.Ind.GetStart() });
  const { Line, LineRule, Before, After } = paraPr.Spacing;
  // This fills the spacing object that the record's constructor made, so `Spacing` is there even
  // if all four values are undefined.
  Object.assign(record.Spacing, { Line, LineRule, Before, After });
  record.Brd = new CBorders();
  // `InsideV` and `InsideH` stay undefined, as they belong to tables.
  for (const side of ['Left', 'Top', 'Right', 'Bottom', 'Between'] as const)
    record.Brd[side] = borderOf(paraPr.Brd[side], owner);
  record.Shade = shadeOf(paraPr.Shd, owner);
  // Missing tabs stay undefined; an empty list would say instead that the paragraph has no stops.
  record.Tabs = paraPr.Tabs && tabsOf(paraPr.Tabs);
  record.DefaultTab = paraPr.DefaultTab;
  return record;
}
