/*
 * Builds the values of two table styles, a grid of thin lines and a look with coloured bands. Each
 * call returns a new object, but inside it one border, heading or band object stands in several
 * places. `compact` and `darkGrey` are even shared between calls, so changing such a part in place
 * would change it everywhere.
 */
import { border_None, border_Single } from '../../common/base/codes/borders.ts';
import { c_oKweShd, linerule_Auto, tblwidth_Mm } from '../../common/base/codes/textFormatting.ts';
import { g_dKoef_pt_to_mm } from '../../common/base/units.ts';
import type { CUniFill } from '../../common/format/fills/CUniFill.ts';
import { CDocumentShd } from '../../common/formatting/CDocumentShd.ts';
import { CTableMeasurement } from '../../common/formatting/table/CTableMeasurement.ts';
import type { StyleValues } from './StyleDefinition.ts';

/**
 * No room after a paragraph, and lines of single height: under the automatic rule `Line` is a
 * multiple.
 */
const compact = { After: 0, Line: 1, LineRule: linerule_Auto };
const margin = (width: number): CTableMeasurement => new CTableMeasurement(tblwidth_Mm, width);

/** The fill as a shading holds it: a copy, in both its places. */
function shadingOf(fill: CUniFill): CDocumentShd {
  const shading = new CDocumentShd();
  shading.Set_FromObject({ Value: c_oKweShd.Clear, Unifill: fill, ThemeFill: fill });
  return shading;
}

/** Thin lines around all cells: black, or in a colour of the theme. */
export function tableGrid(borderFill?: CUniFill): StyleValues {
  // Half a point wide, about 0.18 mm. Without `borderFill` the `Unifill` stays undefined and the
  // black `Color` is all that is given.
  const border = {
    Color: { r: 0, g: 0, b: 0 },
    Unifill: borderFill && shadingOf(borderFill).Unifill,
    Space: 0,
    Size: g_dKoef_pt_to_mm / 2,
    Value: border_Single,
  };
  return {
    UiPriority: 59,
    TablePr: {
      TableInd: 0,
      TableBorders: { Top: border, Left: border, Bottom: border, Right: border, InsideH: border, InsideV: border },
      TableCellMar: { Top: margin(0), Left: margin(1.9), Bottom: margin(0), Right: margin(1.9) },
    },
    ParaPr: { Spacing: compact },
  };
}

const darkGrey = { r: 64, g: 64, b: 64 };

/** Bands in a colour, headings in bold, and no lines. */
export function tableWithBands(bandFill: CUniFill): StyleValues {
  // States outright that there is no line, where leaving the borders out would say nothing about
  // them.
  const none = { Color: { r: 0, g: 0, b: 0, Auto: true }, Space: 0, Size: 0, Value: border_None };
  const heading = { TextPr: { Color: darkGrey, Bold: true } };
  const font = { Name: 'Arial', Index: -1 };
  const band = {
    TextPr: { RFonts: { Ascii: font, HAnsi: font }, Color: darkGrey, FontSize: 11 },
    TableCellPr: { Shd: shadingOf(bandFill) },
  };
  // Bands are one row or column wide and only the first of each pair is described, so the fill
  // alternates from row to row and from column to column.
  return {
    UiPriority: 99,
    ParaPr: {
      Spacing: compact,
      Borders: { Top: none, Left: none, Bottom: none, Right: none, Between: none },
    },
    TablePr: { TableStyleColBandSize: 1, TableStyleRowBandSize: 1, TableInd: 0 },
    TableFirstRow: heading,
    TableLastRow: heading,
    TableFirstCol: heading,
    TableLastCol: heading,
    TableBand1Horz: band,
    TableBand1Vert: band,
  };
}
