/*
 * Turns the table styles of a file into `CStyle` objects and adds them to the presentation.
 * Control goes down the nesting of the records, from the list to a style, to a part of the table,
 * and to the text, ground and borders of that part, with each reader filling the style it was
 * handed. The loader and the presentation share the result: one maps a stored guid to the id of
 * the style, the other maps the id back. The default style is looked up last, when the styles have
 * been read.
 */
import { styletype_Table } from '../../common/base/codes/binary/documentProperties.ts';
import { border_Single } from '../../common/base/codes/borders.ts';
import { TableStylePart } from '../../common/base/codes/slides.ts';
import { c_oKweShdClear } from '../../common/base/codes/textFormatting.ts';
import type { CUniColor } from '../../common/format/colors/CUniColor.ts';
import type { CUniFill } from '../../common/format/fills/CUniFill.ts';
import { CreateUniFillByUniColorCopy } from '../../common/format/fills/createFill.ts';
import type { FontRef, StyleRef } from '../../common/format/theme/StyleRef.ts';
import { CDocumentBorder } from '../../common/formatting/CDocumentBorder.ts';
import { CDocumentShd } from '../../common/formatting/CDocumentShd.ts';
import type { BinaryPPTYLoader } from '../../common/shapes/binary/BinaryPPTYLoader.ts';
import { uniColor } from '../../common/shapes/binary/colorRecords.ts';
import {
  type ChildField,
  child,
  DrawingRecord,
  flag,
  type RecordForm,
  readChildRecords,
  recordEnd,
  text,
  within,
} from '../../common/shapes/binary/DrawingRecord.ts';
import { uniFill } from '../../common/shapes/binary/fillRecords.ts';
import { fontRef, styleRef } from '../../common/shapes/binary/shapeRecords.ts';
import { shadingOf, tableBorder } from '../../common/shapes/binary/tableRecords.ts';
import { CStyle } from '../../word/styles/CStyle.ts';
import type { CTableStylePr } from '../../word/styles/CTableStylePr.ts';
import type { ConditionalPart } from '../../word/styles/conditionalParts.ts';
import type { CPresentation } from '../model/CPresentation.ts';

// The styles of tables. They are read as styles of text documents, whose tables those of slides are.

/** The parts of a table, as files name them. */
const parts: readonly (readonly [name: string, part: ConditionalPart])[] = [
  ['wholeTbl', 'TableWholeTable'],
  ['band1H', 'TableBand1Horz'],
  ['band2H', 'TableBand2Horz'],
  ['band1V', 'TableBand1Vert'],
  ['band2V', 'TableBand2Vert'],
  ['lastCol', 'TableLastCol'],
  ['firstCol', 'TableFirstCol'],
  ['lastRow', 'TableLastRow'],
  ['firstRow', 'TableFirstRow'],
  ['seCell', 'TableBRCell'],
  ['swCell', 'TableBLCell'],
  ['neCell', 'TableTRCell'],
  ['nwCell', 'TableTLCell'],
];

/**
 * `isBold` and `isItalic` stay undefined when the file says nothing, which `applyText` tells apart
 * from false.
 */
class TextLook {
  isBold?: boolean;
  isItalic?: boolean;
  font: FontRef | null = null;
  color: CUniColor | null = null;
}
const textLook = new DrawingRecord<TextLook>(
  () => new TextLook(),
  [flag(0, 'isBold'), flag(1, 'isItalic')],
  [child(0, 'font', fontRef), child(1, 'color', uniColor)],
);

/** A border is a line of its own, or one of the theme. */
const edge: RecordForm<CDocumentBorder> = {
  read(reader) {
    let border = new CDocumentBorder();
    readChildRecords(reader, recordEnd(reader.stream), (type) => {
      if (type === 0) border = tableBorder.read(reader) ?? border;
      else if (type === 1) {
        // A reference to the theme also makes the border a single line, as no line record sets its
        // kind here.
        border.LineRef = styleRef.read(reader);
        border.Value = border_Single;
      } else return false;
      return true;
    });
    return border;
  },
  // Just one of the two records is written, and a reference to the theme wins over the border's
  // own line.
  write(writer, border) {
    if (border.LineRef) writer.WriteRecord1(1, border.LineRef, (reference) => styleRef.write(writer, reference));
    else writer.WriteRecord1(0, border, (line) => tableBorder.write(writer, line));
  },
};

/**
 * The order of these three lists is that of the record numbers: 0 to 3 are the sides, 4 and 5 the
 * inner lines, 6 and 7 the diagonals. Moving a name would change which border is read.
 */
const cellSides = ['Left', 'Right', 'Top', 'Bottom'] as const;
const innerSides = ['InsideH', 'InsideV'] as const;
const diagonals = ['FallingDiagonal', 'RisingDiagonal'] as const;

function readBorders(reader: BinaryPPTYLoader, part: CTableStylePr): void {
  readChildRecords(reader, recordEnd(reader.stream), (type) => {
    // At most one of the three is found, since an index outside a list gives undefined. Type 5
    // gives `innerSides[1]`, which is `InsideV`, while `cellSides[5]` and `diagonals[-1]` are
    // undefined.
    const side = cellSides[type];
    const inner = innerSides[type - cellSides.length];
    const diagonal = diagonals[type - cellSides.length - innerSides.length];
    // Sides and diagonals belong to the cell, but the lines between cells belong to the properties
    // of the table.
    if (side ?? diagonal) part.TableCellPr.TableCellBorders[(side ?? diagonal)!] = edge.read(reader) ?? undefined;
    else if (inner) part.TablePr.TableBorders[inner] = edge.read(reader) ?? undefined;
    return Boolean(side ?? inner ?? diagonal);
  });
}

class Ground {
  fill: CUniFill | null = null;
  reference: StyleRef | null = null;
}
/**
 * The fill lies one record deeper than the reference: record 1 holds it as its own child 0.
 */
const groundFields: readonly ChildField<Ground>[] = [
  child(1, 'fill', within(0, uniFill)),
  child(2, 'reference', styleRef),
];
const ground = new DrawingRecord<Ground>(() => new Ground(), null, groundFields);

/**
 * A fill that has content wins over the reference; an empty one falls through to it. With neither,
 * the result is undefined and there is no shading.
 */
function shadingOfGround({ fill, reference }: Ground): CDocumentShd | undefined {
  if (fill?.fill) return shadingOf(fill);
  if (!reference) return undefined;
  const shading = new CDocumentShd();
  shading.Value = c_oKweShdClear;
  shading.FillRef = reference;
  return shading;
}

function applyText(part: CTableStylePr, { isBold, isItalic, font, color }: TextLook): void {
  const { TextPr } = part;
  // An explicit false is applied too, so that a part can turn off what another style turns on.
  if (isBold !== undefined) TextPr.Bold = isBold;
  if (isItalic !== undefined) TextPr.Italic = isItalic;
  if (font) TextPr.FontRef = font;
  if (color) TextPr.Unifill = CreateUniFillByUniColorCopy(color);
}

function readPart(reader: BinaryPPTYLoader, part: CTableStylePr): void {
  readChildRecords(reader, recordEnd(reader.stream), (type) => {
    if (type === 0) applyText(part, textLook.read(reader));
    else if (type === 1) readCellLook(reader, part);
    else return false;
    return true;
  });
}

/**
 * The record is read twice from the same start: first for the fill or reference, which are records
 * 1 and 2, then for the borders, which are record 0. At the end the stream returns to where the
 * first pass stopped, so that the caller goes on behind the record.
 */
function readCellLook(reader: BinaryPPTYLoader, part: CTableStylePr): void {
  const { stream } = reader;
  const start = stream.cur;
  part.TableCellPr.Shd = shadingOfGround(ground.read(reader));
  const end = stream.cur;
  stream.Seek2(start);
  readChildRecords(reader, recordEnd(stream), (type) => {
    if (type === 0) readBorders(reader, part);
    return type === 0;
  });
  stream.Seek2(end);
}

const names = new DrawingRecord<{ guid?: string; name?: string }>(() => ({}), [text(0, 'guid'), text(1, 'name')]);

/** Reads the styles into the presentation, and notes the names that files have for them. */
export function readTableStyles(reader: BinaryPPTYLoader, presentation: CPresentation): void {
  const { stream } = reader;
  const end = recordEnd(stream);
  const usual = names.create();
  names.readAttributes(stream, end, usual);
  readChildRecords(reader, end, (type) => {
    if (type !== 0) return false;
    // The type of the inner records is not looked at: each one is read as a style.
    readChildRecords(reader, recordEnd(stream), () => {
      readStyle(reader, presentation);
      return true;
    });
    return true;
  });
  // Has to follow the loop, because `readStyle` notes the guids. It is null if the file names no
  // default or the named style is not found.
  presentation.DefaultTableStyleId = (usual.guid && reader.findTableStyle(usual.guid)) || null;
}

function readStyle(reader: BinaryPPTYLoader, presentation: CPresentation): void {
  const { stream } = reader;
  const end = recordEnd(stream);
  const stored = names.create();
  names.readAttributes(stream, end, stored);
  const style = new CStyle(stored.name ?? '', null, null, styletype_Table);
  readChildRecords(reader, end, (type) => {
    if (type === TableStylePart['tblBg']) {
      style.TablePr.Shd = shadingOfGround(ground.read(reader));
      return true;
    }
    // `parts` gives the name, `TableStylePart` its number. A number without a match yields
    // undefined, and the record is reported as not taken.
    const part = parts.find(([name]) => TableStylePart[name] === type)?.[1];
    if (part) readPart(reader, style[part]!);
    return part !== undefined;
  });
  const id = presentation.globalTableStyles.Add(style);
  // A style without a guid is still added, but nothing can refer to it by guid. If two styles
  // share one, the guid leads to the later.
  if (!stored.guid) return;
  reader.map_table_styles[stored.guid] = id;
  presentation.tableStyleGuids[id] = stored.guid;
}
