/*
 * Reads the style table of a binary document into CStyle records and writes it back. Reading goes
 * over the same bytes more than once: readStyleTable first takes the head of each style and
 * registers its id in result.styles, noting where the formatting stands, then seeks back for the
 * document defaults and the formatting. That order matters because formatting, BasedOn, Next and
 * Link may name a style that comes later. Writing is a single pass with items opened and closed in
 * nested pairs. Unknown items of the table are kept as raw bytes on the keeper, and a full write
 * puts back those kept on the styles.
 */
import {
  c_oSer_st,
  c_oSerProp_tblStylePrType as Region,
  styletype_Character,
  styletype_Numbering,
  styletype_Paragraph,
  styletype_Table,
  c_oSer_sts as T,
  TableStyleRegion,
} from '../../common/base/codes/binary/documentProperties.ts';
import { inOneOrder } from '../../common/base/ids/inOneOrder.ts';
import { closeItem, items } from '../../common/base/memory/itemFraming.ts';
import { keepItem, keptOf } from '../../common/base/records/keptItems.ts';
import { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import type { CTableCellPr } from '../../common/formatting/table/CTableCellPr.ts';
import type { CTablePr } from '../../common/formatting/table/CTablePr.ts';
import type { CTableRowPr } from '../../common/formatting/table/CTableRowPr.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { CStyle } from '../styles/CStyle.ts';
import type { CStyles } from '../styles/CStyles.ts';
import { CTableStylePr } from '../styles/CTableStylePr.ts';
import type { ConditionalPart } from '../styles/conditionalParts.ts';
import { converted, flag, type ItemInput, ItemList, type ItemOutput, long, onlyOn, part, text } from './ItemList.ts';
import { paragraphItems } from './paragraphItems.ts';
import { cellItems, rowItems, tableItems } from './tableItems.ts';
import { textItems } from './textItems.ts';

/** The parts of a table by the numbers of the file. */
const parts: Readonly<Record<number, ConditionalPart>> = {
  [TableStyleRegion.wholeTable]: 'TableWholeTable',
  [TableStyleRegion.firstRow]: 'TableFirstRow',
  [TableStyleRegion.lastRow]: 'TableLastRow',
  [TableStyleRegion.firstCol]: 'TableFirstCol',
  [TableStyleRegion.lastCol]: 'TableLastCol',
  [TableStyleRegion.band1Vert]: 'TableBand1Vert',
  [TableStyleRegion.band2Vert]: 'TableBand2Vert',
  [TableStyleRegion.band1Horz]: 'TableBand1Horz',
  [TableStyleRegion.band2Horz]: 'TableBand2Horz',
  [TableStyleRegion.neCell]: 'TableTRCell',
  [TableStyleRegion.nwCell]: 'TableTLCell',
  [TableStyleRegion.seCell]: 'TableBRCell',
  [TableStyleRegion.swCell]: 'TableBLCell',
};

/**
 * The values accepted for a style's type. A byte outside this list is read but dropped, so the
 * style stays the paragraph style that readHead starts from.
 */
const kinds: readonly number[] = [styletype_Paragraph, styletype_Numbering, styletype_Table, styletype_Character];

/**
 * What the first pass over a style leaves for the second: the record with its head filled in, and
 * the stretches of the stream that readFormatting still has to go through.
 */
interface ReadStyle {
  style: CStyle;
  isDefault: boolean;
  /** Where the formatting stands: it names styles and lists too. */
  formatting: { item: number; start: number; length: number }[];
}

/** The name of another style: a file may name it before it comes, so that reading leaves the file's own name there. */
const otherStyle = converted<string>({
  wire: 'text',
  // The id stays as the file has it until the last loop of readStyleTable, where result.styleId
  // turns it into the document's id.
  read: (id: string) => id,
  write: (id, { params }) => params.fileStyleId(id),
});

/** What a style is, without its formatting. */
const headItems = new ItemList<CStyle>(
  items,
  [
    text<CStyle>(T.Id, 'StyleId'),
    {
      items: [T.Type],
      read({ stream }, into) {
        const kind = stream.GetUChar();
        if (kinds.includes(kind)) into.Type = kind;
      },
      write: ({ memory }, framing, { Type }) => framing.byte(memory, T.Type, Type),
    },
    text<CStyle>(T.Name, 'Name'),
    otherStyle<CStyle>(T.BasedOn, 'BasedOn'),
    otherStyle<CStyle>(T.Next, 'Next'),
    otherStyle<CStyle>(T.Link, 'Link'),
    onlyOn<CStyle>(T.Custom, 'Custom'),
    flag<CStyle>(T.Hidden, 'hidden'),
    long<CStyle>(T.UiPriority, 'uiPriority'),
    flag<CStyle>(T.SemiHidden, 'semiHidden'),
    flag<CStyle>(T.UnhideWhenUsed, 'unhideWhenUsed'),
    flag<CStyle>(T.QFormat, 'qFormat'),
  ],
  { elsewhere: [T.Default, T.ParaPr, T.TextPr, T.TablePr, T.RowPr, T.CellPr, T.TblStylePr] },
);

/** The formatting of all of a style, or of a part of a table. */
type Formatted = Pick<CStyle, 'ParaPr' | 'TextPr' | 'TablePr' | 'TableRowPr' | 'TableCellPr'>;

/**
 * Styles and table regions hold the same five kinds of formatting under different item numbers, so
 * one builder makes both lists. The getters hand out the record's own sub-records, which lets a
 * CStyle and a CTableStylePr be filled by the same code.
 */
const formatItems = (
  numbers: Record<'paragraph' | 'text' | 'table' | 'row' | 'cell', number>,
  elsewhere: readonly number[] | 'all',
): ItemList<Formatted> =>
  new ItemList<Formatted>(
    items,
    [
      part<Formatted, CParaPr>(numbers.paragraph, ({ ParaPr }) => ParaPr, paragraphItems),
      part<Formatted, CTextPr>(numbers.text, ({ TextPr }) => TextPr, textItems),
      part<Formatted, CTablePr>(numbers.table, ({ TablePr }) => TablePr, tableItems),
      part<Formatted, CTableRowPr>(numbers.row, ({ TableRowPr }) => TableRowPr, rowItems),
      part<Formatted, CTableCellPr>(numbers.cell, ({ TableCellPr }) => TableCellPr, cellItems),
    ],
    { elsewhere },
  );
/**
 * This list is run over the whole body of a style, where the head items and the table regions
 * stand too. With 'all' they count as somebody else's to read.
 */
const styleFormat = formatItems(
  {
    paragraph: T.ParaPr,
    text: T.TextPr,
    table: T.TablePr,
    row: T.RowPr,
    cell: T.CellPr,
  },
  'all',
);
/**
 * The one foreign item in a region is its type, which readPart fetches by itself.
 */
const partFormat = formatItems(
  {
    paragraph: Region.ParPr,
    text: Region.RunPr,
    table: Region.TblPr,
    row: Region.TrPr,
    cell: Region.TcPr,
  },
  [Region.Type],
);

/**
 * Goes over the body of one style twice: headItems fills the record, then a plain walk picks up
 * the default mark and the places of the table regions. The first stretch in formatting is the
 * whole body; its item number T.ParaPr serves just to tell it from a TblStylePr stretch.
 */
function readHead(input: ItemInput, length: number): ReadStyle {
  const { stream } = input;
  const start = stream.cur;
  const read: ReadStyle = {
    style: headItems.read(input, length, new CStyle(null, null, null, styletype_Paragraph)),
    isDefault: false,
    formatting: [{ item: T.ParaPr, start, length }],
  };
  // headItems.read has moved the stream through the body, so the second walk has to start over.
  stream.Seek2(start);
  items.read(stream, length, (item, size) => {
    if (item === T.Default) read.isDefault = stream.GetBool();
    else if (item === T.TblStylePr) read.formatting.push({ item, start: stream.cur, length: size });
  });
  return read;
}

/**
 * A region's formatting and its type are read in two walks over the same bytes, so it does not
 * matter which of them the file puts first.
 */
function readPart(input: ItemInput, length: number, style: CStyle): void {
  const { stream } = input;
  const start = stream.cur;
  const part = partFormat.read(input, length, new CTableStylePr()) as CTableStylePr;
  let name: ConditionalPart | undefined;
  stream.Seek2(start);
  items.read(stream, length, (item) => {
    if (item === Region.Type) name = parts[stream.GetUChar()];
  });
  // A region number that is not in parts leaves name undefined, and the formatting just read is
  // dropped.
  if (name) style.SetPart(name, part);
}

/**
 * Call this only after the heads of the whole list are read, because the formatting may refer to
 * styles by id. The style's own formatting comes first, then its table regions in file order.
 */
function readFormatting(input: ItemInput, { style, formatting }: ReadStyle): void {
  for (const { item, start, length } of formatting) {
    input.stream.Seek2(start);
    if (item === T.TblStylePr) readPart(input, length, style);
    else styleFormat.read(input, length, style);
  }
}

/** Reads the styles. Each may name any other one, so their ids come first and the formatting second. */
export function readStyleTable(input: ItemInput, length: number, keeper: object = {}): ReadStyle[] {
  const { stream, result } = input;
  const styles: ReadStyle[] = [];
  const defaults: { item: number; start: number; length: number }[] = [];
  // Copies the body of an item as it stands, so that it can be written back unchanged.
  const keep = (item: number, size: number): void =>
    keepItem(keeper, item, stream.data.slice(stream.cur, stream.cur + size));
  // Sorts the top-level items. The default formatting is only noted by its place, since it may
  // stand before the list of styles that it refers to.
  const take = (item: number, size: number): void => {
    if (item === c_oSer_st.DefpPr || item === c_oSer_st.DefrPr)
      defaults.push({ item, start: stream.cur, length: size });
    else if (item !== c_oSer_st.Styles) keep(item, size);
    else readList(size);
  };
  const readList = (size: number): void =>
    items.read(stream, size, (kind, inner) => {
      if (kind !== T.Style) return;
      const read = readHead(input, inner);
      // Text names a style without an id by its name.
      read.style.StyleId ??= read.style.Name?.replace(/\s/g, '') || null;
      // A style without an id and named "Heading 1" has got the id "Heading1" by now. One with
      // neither id nor name is left out of the result.
      const { StyleId } = read.style;
      if (!StyleId) return;
      result.styles.set(StyleId, read.style);
      styles.push(read);
    });
  items.read(stream, length, take, keep);
  // The seeks below move the stream back and forth; the end is remembered so that the caller finds
  // the stream just behind the table.
  const end = stream.cur;
  for (const { item, start, length: size } of defaults) {
    stream.Seek2(start);
    if (item === c_oSer_st.DefpPr) result.DefpPr = paragraphItems.read(input, size, new CParaPr());
    else result.DefrPr = textItems.read(input, size, new CTextPr());
  }
  for (const read of styles) {
    readFormatting(input, read);
    const { style } = read;
    // The ids of the file can be translated now that the whole list is registered. A reference
    // that result.styleId does not resolve becomes null.
    for (const name of ['BasedOn', 'Next', 'Link'] as const) style[name] = result.styleId(style[name] ?? '') ?? null;
  }
  stream.Seek2(end);
  return styles;
}

/** Writes the styles, or some of them, with the formatting that the document itself starts from. */
export function writeStyleTable(out: ItemOutput, styles: CStyles, some?: readonly CStyle[]): void {
  const { memory, params } = out;
  const own = (): string[] => Object.keys(styles.Style).filter((id) => !styles.Style[id]!.isOffered);
  // An explicit choice of styles is written in the order given. Otherwise the document's own
  // styles, without those merely offered, and the ones in params.namedStyles go through
  // GetStylesForWrite and inOneOrder.
  const written = some ?? inOneOrder(styles.GetStylesForWrite([...own(), ...params.namedStyles]));
  const defaults = [
    [c_oSer_st.DefpPr, () => paragraphItems.write(out, styles.GetDefaultParaPrForWrite())],
    [c_oSer_st.DefrPr, () => textItems.write(out, styles.GetDefaultTextPrForWrite())],
  ] as const;
  for (const [item, write] of defaults) {
    const mark = items.open(memory, item);
    write();
    closeItem(memory, mark);
  }
  const list = items.open(memory, c_oSer_st.Styles);
  const usual = new Set([
    styles.GetDefaultParagraph(),
    styles.GetDefaultCharacter(),
    styles.Get_Default_Table(),
    styles.Get_Default_Numbering(),
  ]);
  for (const style of written) {
    out.params.fileStyleId(style.Id);
    const mark = items.open(memory, T.Style);
    headItems.write(out, style);
    // Written only for a default style. readHead starts isDefault at false, so a missing item
    // means no.
    if (usual.has(style.Id)) items.byte(memory, T.Default, 1);
    styleFormat.write(out, style);
    for (const [name, formatting] of style.GetUsedParts()) {
      // Looks up parts backwards. Each name stands there once, so the number found is the one that
      // readPart turns back into the same name.
      const number = Object.keys(parts).find((key) => parts[Number(key)] === name);
      const region = items.open(memory, T.TblStylePr);
      items.byte(memory, Region.Type, Number(number));
      partFormat.write(out, formatting);
      closeItem(memory, region);
    }
    closeItem(memory, mark);
  }
  closeItem(memory, list);
  // Kept items belong to the table as a whole, so writing only some styles leaves them out.
  if (!some) for (const { item, bytes } of keptOf(styles)) items.bytes(memory, item, bytes);
}
