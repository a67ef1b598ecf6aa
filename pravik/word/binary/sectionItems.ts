import { c_oSerNotes } from '../../common/base/codes/documentBinary.ts';
import {
  c_oSerProp_Columns as C,
  c_oKweSectionBreakType,
  ESectionMark,
  c_oSerProp_secPrLineNumType as L,
  c_oSer_pgMarType as Margin,
  c_oSerProp_secPrPageNumType as Page,
  c_oSerProp_secPrSettingsType as Settings,
  c_oSer_pgSzType as Size,
  c_oSerProp_secPrType as T,
} from '../../common/base/codes/documentProperties.ts';
import { closeItem, type Framing, items, properties } from '../../common/base/memory/itemFraming.ts';
import { g_dKoef_twips_to_mm, MMToTwips } from '../../common/base/units.ts';
import { SectionColumn } from '../sections/SectionColumns.ts';
import type { SectPr } from '../sections/SectPr.ts';
import type { ItemInput, ItemOutput } from './ItemList.ts';

const breakTypes: readonly (readonly [file: number, type: number])[] = [
  [ESectionMark.sectionmarkContinuous, c_oKweSectionBreakType.Continuous],
  [ESectionMark.sectionmarkEvenPage, c_oKweSectionBreakType.EvenPage],
  [ESectionMark.sectionmarkNextColumn, c_oKweSectionBreakType.Column],
  [ESectionMark.sectionmarkNextPage, c_oKweSectionBreakType.NextPage],
  [ESectionMark.sectionmarkOddPage, c_oKweSectionBreakType.OddPage],
];

/** Numbers of a list by their items. */
function readNumbers({ stream }: ItemInput, framing: Framing, length: number): Record<number, number> {
  const values: Record<number, number> = {};
  framing.read(stream, length, (item, size) => {
    if (size === 1) values[item] = stream.GetUChar();
    else if (size === 4) values[item] = stream.GetLong();
    else if (size === 8) values[item] = stream.GetDoubleLE();
  });
  return values;
}

const mm = (twips: number | undefined): number | undefined =>
  twips === undefined ? undefined : twips * g_dKoef_twips_to_mm;

function readColumns(input: ItemInput, length: number, sectPr: SectPr): void {
  const { stream } = input;
  const columns: SectionColumn[] = [];
  items.read(stream, length, (item, size) => {
    if (item === C.EqualWidth) sectPr.Set_Columns_EqualWidth(stream.GetBool());
    else if (item === C.Num) sectPr.Set_Columns_Num(Math.max(1, stream.GetLong()));
    else if (item === C.Sep) sectPr.Set_Columns_Sep(stream.GetBool());
    else if (item === C.Space) sectPr.Set_Columns_Space(mm(stream.GetLong())!);
    else if (item === C.Column) {
      const { [C.ColumnW]: width, [C.ColumnSpace]: space } = readNumbers(input, items, size);
      columns.push(Object.assign(new SectionColumn(), { W: mm(width) ?? 0, Space: mm(space) ?? 0 }));
    }
  });
  if (columns.length) sectPr.Set_Columns_Cols(columns);
}

/** Reads the properties of a section. A size or a margin that is left out stays as every section begins. */
export function readSection(input: ItemInput, sectPr: SectPr, length: number): void {
  const { stream, result } = input;
  items.read(stream, length, (item, size) => {
    switch (item) {
      case T.headers:
      case T.footers:
        items.read(stream, size, (part) => {
          if (part === T.hdrftrelem) result.referToHeader(sectPr, stream.GetLong(), item === T.headers);
        });
        break;
      case T.setting: {
        const values = readNumbers(input, properties, size);
        if (values[Settings.titlePg]) sectPr.Set_TitlePage(true);
        if (values[Settings.EvenAndOddHeaders]) result.EvenAndOddHeaders = true;
        const type = breakTypes.find(([file]) => file === values[Settings.SectionType]);
        sectPr.Set_Type(type?.[1] ?? c_oKweSectionBreakType.NextPage);
        break;
      }
      case T.pgSz: {
        const values = readNumbers(input, properties, size);
        const width = mm(values[Size.WTwips]) ?? values[Size.W] ?? sectPr.GetPageWidth();
        const height = mm(values[Size.HTwips]) ?? values[Size.H] ?? sectPr.GetPageHeight();
        if (width > 0 && height > 0) sectPr.SetPageSize(width, height);
        if (values[Size.Orientation] !== undefined) sectPr.SetOrientation(values[Size.Orientation], false);
        break;
      }
      case T.pgMar: {
        const values = readNumbers(input, properties, size);
        const length = (twips: number, older: number): number | undefined => mm(values[twips]) ?? values[older];
        sectPr.SetPageMargins(
          length(Margin.LeftTwips, Margin.Left),
          length(Margin.TopTwips, Margin.Top),
          length(Margin.RightTwips, Margin.Right),
          length(Margin.BottomTwips, Margin.Bottom),
        );
        const header = length(Margin.HeaderTwips, Margin.Header);
        const footer = length(Margin.FooterTwips, Margin.Footer);
        if (header !== undefined) sectPr.SetPageMarginHeader(header);
        if (footer !== undefined) sectPr.SetPageMarginFooter(footer);
        sectPr.SetGutter(mm(values[Margin.GutterTwips]) ?? 0);
        break;
      }
      case T.lnNumType: {
        const values = readNumbers(input, items, size);
        sectPr.SetLineNumbers(values[L.CountBy], mm(values[L.Distance]), values[L.Start], values[L.Restart]);
        break;
      }
      case T.pageNumType: {
        const values = readNumbers(input, items, size);
        sectPr.SetPageNumStart(values[Page.start]);
        sectPr.SetPageNumFormat(values[Page.fmt]);
        sectPr.SetPageNumChapStyle(values[Page.chapStyle]);
        sectPr.SetPageNumChapSep(values[Page.chapSep]);
        break;
      }
      case T.cols:
        readColumns(input, size, sectPr);
        break;
      case T.rtlGutter:
        sectPr.SetGutterRTL(stream.GetBool());
        break;
      case T.footnotePr:
      case T.endnotePr: {
        const values = readNumbers(input, items, size);
        const notePr = item === T.footnotePr ? sectPr.FootnotePr : sectPr.EndnotePr;
        notePr.Pos = values[item === T.footnotePr ? c_oSerNotes.PrFntPos : c_oSerNotes.PrEndPos];
        notePr.NumStart = values[c_oSerNotes.PrStart];
        notePr.NumRestart = values[c_oSerNotes.PrRestart];
        break;
      }
      default:
    }
  });
}

/** Writes the properties of a section, without its headers and footers. */
export function writeSection({ memory }: ItemOutput, sectPr: SectPr): void {
  const list = (
    item: number,
    framing: Framing,
    values: readonly (readonly [item: number, value: number | undefined])[],
  ) => {
    const mark = items.open(memory, item);
    for (const [part, value] of values) if (value !== undefined) framing.long(memory, part, value);
    closeItem(memory, mark);
  };
  const setting = items.open(memory, T.setting);
  if (sectPr.Get_TitlePage()) properties.byte(memory, Settings.titlePg, 1);
  const type = breakTypes.find(([, own]) => own === sectPr.GetType());
  if (type) properties.byte(memory, Settings.SectionType, type[0]);
  closeItem(memory, setting);
  const size = items.open(memory, T.pgSz);
  properties.long(memory, Size.WTwips, MMToTwips(sectPr.GetPageWidth()));
  properties.long(memory, Size.HTwips, MMToTwips(sectPr.GetPageHeight()));
  properties.byte(memory, Size.Orientation, sectPr.GetOrientation());
  closeItem(memory, size);
  list(T.pgMar, properties, [
    [Margin.LeftTwips, MMToTwips(sectPr.GetPageMarginLeft())],
    [Margin.TopTwips, MMToTwips(sectPr.GetPageMarginTop())],
    [Margin.RightTwips, MMToTwips(sectPr.GetPageMarginRight())],
    [Margin.BottomTwips, MMToTwips(sectPr.GetPageMarginBottom())],
    [Margin.HeaderTwips, MMToTwips(sectPr.GetPageMarginHeader())],
    [Margin.FooterTwips, MMToTwips(sectPr.GetPageMarginFooter())],
    [Margin.GutterTwips, MMToTwips(sectPr.GetGutter())],
  ]);
  const { Columns } = sectPr;
  const columns = items.open(memory, T.cols);
  items.byte(memory, C.EqualWidth, Number(Columns.EqualWidth));
  items.long(memory, C.Num, Columns.Num);
  items.byte(memory, C.Sep, Number(Columns.Sep));
  items.long(memory, C.Space, MMToTwips(Columns.Space));
  for (const { W, Space } of Columns.Cols) {
    const column = items.open(memory, C.Column);
    items.long(memory, C.ColumnW, MMToTwips(W));
    items.long(memory, C.ColumnSpace, MMToTwips(Space));
    closeItem(memory, column);
  }
  closeItem(memory, columns);
}
