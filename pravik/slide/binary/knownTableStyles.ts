import { border_None, border_Single } from '../../common/base/codes/borders.ts';
import { styletype_Table } from '../../common/base/codes/documentProperties.ts';
import {
  g_clr_accent1,
  g_clr_accent2,
  g_clr_accent3,
  g_clr_accent4,
  g_clr_accent5,
  g_clr_accent6,
  g_clr_dk1,
  g_clr_lt1,
  g_clr_tx1,
} from '../../common/base/codes/schemeColors.ts';
import { CColorModifiers } from '../../common/format/colors/CColorModifiers.ts';
import { CreateSchemeUnicolorWithMods } from '../../common/format/colors/CUniColor.ts';
import type { CUniFill } from '../../common/format/fills/CUniFill.ts';
import {
  CreateUniFillByUniColor,
  CreateUnifillSolidFillSchemeColorByIndex as themeFill,
} from '../../common/format/fills/createFill.ts';
import { FontRef, fntStyleInd_minor } from '../../common/format/theme/StyleRef.ts';
import { shadingOf } from '../../common/shapes/binary/tableRecords.ts';
import { CDocumentBorder } from '../../word/properties/CDocumentBorder.ts';
import { CStyle } from '../../word/styles/CStyle.ts';
import type { CTableStylePr } from '../../word/styles/CTableStylePr.ts';
import type { CPresentation } from '../model/CPresentation.ts';

// Files name the usual styles of tables without saying what they look like.

const thin = 12_700 / 36_000;
const thick = 3 * thin;

function lineOf(color: number | null, width = thin): CDocumentBorder {
  const line = new CDocumentBorder();
  line.Value = color === null ? border_None : border_Single;
  if (color !== null) line.Unifill = themeFill(color);
  line.Size = width;
  return line;
}

function lighter(color: number, tint: number): CUniFill {
  const mods = new CColorModifiers();
  mods.addMod('tint', tint);
  return CreateUniFillByUniColor(CreateSchemeUnicolorWithMods(color, mods));
}

function setText({ TextPr }: CTableStylePr, color: number, isBold: boolean): void {
  TextPr.FontRef = new FontRef();
  TextPr.FontRef.setIdx(fntStyleInd_minor);
  TextPr.Unifill = themeFill(color);
  if (isBold) TextPr.Bold = true;
}

function setGrid({ TablePr, TableCellPr }: CTableStylePr, color: number | null): void {
  for (const side of ['Left', 'Right', 'Top', 'Bottom'] as const) TableCellPr.TableCellBorders[side] = lineOf(color);
  for (const side of ['InsideH', 'InsideV'] as const) TablePr.TableBorders[side] = lineOf(color);
}

/** White lines between cells in tints of one colour, with strong edges. */
const banded = (color: number) => (style: CStyle) => {
  const whole = style.TableWholeTable!;
  setText(whole, g_clr_dk1, false);
  setGrid(whole, g_clr_lt1);
  whole.TableCellPr.Shd = shadingOf(lighter(color, 20_000));
  for (const band of [style.TableBand1Horz!, style.TableBand1Vert!])
    band.TableCellPr.Shd = shadingOf(lighter(color, 40_000));
  for (const edge of [style.TableFirstRow!, style.TableLastRow!, style.TableFirstCol!, style.TableLastCol!]) {
    setText(edge, g_clr_lt1, true);
    edge.TableCellPr.Shd = shadingOf(themeFill(color));
  }
  style.TableFirstRow!.TableCellPr.TableCellBorders.Bottom = lineOf(g_clr_lt1, thick);
  style.TableLastRow!.TableCellPr.TableCellBorders.Top = lineOf(g_clr_lt1, thick);
};

/** Cells without a colour, with or without lines. */
const plain = (line: number | null) => (style: CStyle) => {
  const whole = style.TableWholeTable!;
  setText(whole, g_clr_tx1, false);
  setGrid(whole, line);
};

const known: Readonly<Record<string, readonly [name: string, set: (style: CStyle) => void]>> = {
  '{5C22544A-7EE6-4342-B048-85BDC9FD1C3A}': ['Medium Style 2 - Accent 1', banded(g_clr_accent1)],
  '{21E4AEA4-8DFA-4A89-87EB-49C32662AFE0}': ['Medium Style 2 - Accent 2', banded(g_clr_accent2)],
  '{F5AB1C69-6EDB-4FF4-983F-18BD219EF322}': ['Medium Style 2 - Accent 3', banded(g_clr_accent3)],
  '{00A15C55-8517-42AA-B614-E9B94910E393}': ['Medium Style 2 - Accent 4', banded(g_clr_accent4)],
  '{7DF18680-E054-41AD-8BC1-D1AEF772440D}': ['Medium Style 2 - Accent 5', banded(g_clr_accent5)],
  '{93296810-A885-4BE3-A3E7-6D5BEEA58F35}': ['Medium Style 2 - Accent 6', banded(g_clr_accent6)],
  '{073A0DAA-6AF3-43AB-8588-CEC1D06C72B9}': ['Medium Style 2', banded(g_clr_dk1)],
  '{2D5ABB26-0587-4C30-8999-92F81FD0307C}': ['No Style, No Grid', plain(null)],
  '{5940675A-B579-460E-94D1-54222C63F5DA}': ['No Style, Table Grid', plain(g_clr_tx1)],
};

/** Adds the style that a name stands for to the presentation, and gives its id; nothing for a name that says nothing here. */
export function addKnownTableStyle(presentation: CPresentation, guid: string): string | undefined {
  const found = known[guid];
  if (!found) return undefined;
  const [name, set] = found;
  const style = new CStyle(name, null, null, styletype_Table);
  set(style);
  const id = presentation.globalTableStyles.Add(style);
  presentation.tableStyleGuids[id] = guid;
  return id;
}
