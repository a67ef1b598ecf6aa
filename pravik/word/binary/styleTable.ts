import {
  c_oSer_st,
  c_oSerProp_tblStylePrType as Region,
  styletype_Character,
  styletype_Numbering,
  styletype_Paragraph,
  styletype_Table,
  c_oSer_sts as T,
  TableStyleRegion,
} from '../../common/base/codes/documentProperties.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import { CParaPr } from '../properties/CParaPr.ts';
import { CTextPr } from '../properties/CTextPr.ts';
import { CStyle } from '../styles/CStyle.ts';
import { CTableStylePr } from '../styles/CTableStylePr.ts';
import type { ConditionalPart } from '../styles/conditionalParts.ts';
import type { ItemInput } from './ItemList.ts';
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

const kinds: readonly number[] = [styletype_Paragraph, styletype_Numbering, styletype_Table, styletype_Character];

/** Names of other styles, to be turned into their ids once all styles are known. */
interface StyleLinks {
  BasedOn?: string;
  Next?: string;
  Link?: string;
}

interface ReadStyle {
  style: CStyle;
  links: StyleLinks;
  isDefault: boolean;
  /** Where the formatting stands: it names styles and lists too. */
  formatting: { item: number; start: number; length: number }[];
}

const formattingItems: readonly number[] = [T.ParaPr, T.TextPr, T.TablePr, T.RowPr, T.CellPr, T.TblStylePr];

function readHead({ stream }: ItemInput, length: number): ReadStyle {
  const style = new CStyle(null, null, null, styletype_Paragraph);
  const read: ReadStyle = { style, links: {}, isDefault: false, formatting: [] };
  items.read(stream, length, (item, size) => {
    if (formattingItems.includes(item)) {
      read.formatting.push({ item, start: stream.cur, length: size });
      return;
    }
    switch (item) {
      case T.Id:
        style.StyleId = stream.GetString2LE(size);
        break;
      case T.Type: {
        const kind = stream.GetUChar();
        if (kinds.includes(kind)) style.Type = kind;
        break;
      }
      case T.Name:
        style.Name = stream.GetString2LE(size);
        break;
      case T.BasedOn:
        read.links.BasedOn = stream.GetString2LE(size);
        break;
      case T.Next:
        read.links.Next = stream.GetString2LE(size);
        break;
      case T.Link:
        read.links.Link = stream.GetString2LE(size);
        break;
      case T.Default:
        read.isDefault = stream.GetBool();
        break;
      case T.Custom:
        style.Custom = stream.GetBool();
        break;
      case T.Hidden:
        style.hidden = stream.GetBool();
        break;
      case T.UiPriority:
        style.uiPriority = stream.GetLong();
        break;
      case T.SemiHidden:
        style.semiHidden = stream.GetBool();
        break;
      case T.UnhideWhenUsed:
        style.unhideWhenUsed = stream.GetBool();
        break;
      case T.QFormat:
        style.qFormat = stream.GetBool();
        break;
      default:
    }
  });
  return read;
}

function readPart(input: ItemInput, length: number, style: CStyle): void {
  const { stream } = input;
  const part = new CTableStylePr();
  let name: ConditionalPart | undefined;
  items.read(stream, length, (item, size) => {
    if (item === Region.Type) name = parts[stream.GetUChar()];
    else if (item === Region.RunPr) textItems.read(input, size, part.TextPr);
    else if (item === Region.ParPr) paragraphItems.read(input, size, part.ParaPr);
    else if (item === Region.TblPr) tableItems.read(input, size, part.TablePr);
    else if (item === Region.TrPr) rowItems.read(input, size, part.TableRowPr);
    else if (item === Region.TcPr) cellItems.read(input, size, part.TableCellPr);
  });
  if (name) style.SetPart(name, part);
}

function readFormatting(input: ItemInput, { style, formatting }: ReadStyle): void {
  for (const { item, start, length } of formatting) {
    input.stream.Seek2(start);
    if (item === T.ParaPr) paragraphItems.read(input, length, style.ParaPr);
    else if (item === T.TextPr) textItems.read(input, length, style.TextPr);
    else if (item === T.TablePr) tableItems.read(input, length, style.TablePr);
    else if (item === T.RowPr) rowItems.read(input, length, style.TableRowPr);
    else if (item === T.CellPr) cellItems.read(input, length, style.TableCellPr);
    else readPart(input, length, style);
  }
}

/** Reads the styles. Each may name any other one, so their ids come first and the formatting second. */
export function readStyleTable(input: ItemInput, length: number): ReadStyle[] {
  const { stream, result } = input;
  const styles: ReadStyle[] = [];
  const defaults: { item: number; start: number; length: number }[] = [];
  items.read(stream, length, (item, size) => {
    if (item === c_oSer_st.DefpPr || item === c_oSer_st.DefrPr)
      defaults.push({ item, start: stream.cur, length: size });
    if (item !== c_oSer_st.Styles) return;
    items.read(stream, size, (kind, inner) => {
      if (kind !== T.Style) return;
      const read = readHead(input, inner);
      const { StyleId } = read.style;
      if (!StyleId) return;
      result.styles.set(StyleId, read.style);
      styles.push(read);
    });
  });
  const end = stream.cur;
  for (const { item, start, length: size } of defaults) {
    stream.Seek2(start);
    if (item === c_oSer_st.DefpPr) result.DefpPr = paragraphItems.read(input, size, new CParaPr());
    else result.DefrPr = textItems.read(input, size, new CTextPr());
  }
  for (const read of styles) {
    readFormatting(input, read);
    const { style, links } = read;
    style.BasedOn = links.BasedOn === undefined ? null : (result.styleId(links.BasedOn) ?? null);
    style.Next = links.Next === undefined ? null : (result.styleId(links.Next) ?? null);
    style.Link = links.Link === undefined ? null : (result.styleId(links.Link) ?? null);
  }
  stream.Seek2(end);
  return styles;
}
