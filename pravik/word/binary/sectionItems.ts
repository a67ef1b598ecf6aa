/*
 * Reads and writes the properties of a section as items framed with a code and a length. Small
 * lists pair item codes with the fields of one record, such as the page size, margins, borders or
 * columns, and the list of formatting joins them as parts of one SectPr. The exported list for
 * sections adds a tracked change, whose former section goes through that same formatting. What
 * concerns the whole document, such as different headers on even pages, goes to the result of the
 * reading instead of the section. The settings table shares the items for notes.
 */
import { c_oSerRevision, c_oSerNotes as N } from '../../common/base/codes/binary/documentBinary.ts';
import {
  c_oSerPageBorders as Border,
  c_oSerProp_Columns as C,
  c_oKweSectionBreakType,
  ESectionMark,
  c_oSerDocGrid as Grid,
  c_oSerProp_secPrLineNumType as L,
  c_oSer_pgMarType as Margin,
  c_oSerProp_secPrPageNumType as Page,
  c_oSerProp_secPrSettingsType as Settings,
  c_oSer_pgSzType as Size,
  c_oSerProp_secPrType as T,
} from '../../common/base/codes/binary/documentProperties.ts';
import { c_oKweNumberingFormat } from '../../common/base/codes/numberingFormats.ts';
import { EvenAndOddHeaders } from '../../common/base/globals.ts';
import { closeItem, items, properties } from '../../common/base/memory/itemFraming.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { g_dKoef_twips_to_mm, MMToTwips } from '../../common/base/units.ts';
import { CDocumentBorder } from '../../common/formatting/CDocumentBorder.ts';
import type { FootnotePr } from '../sections/FootnotePr.ts';
import {
  SectionDocGrid,
  SectionLnNumType,
  type SectionPageBorders,
  type SectionPageMargins,
  type SectionPageNumType,
  type SectionPageSize,
} from '../sections/pageRecords.ts';
import { SectionColumn, type SectionColumns } from '../sections/SectionColumns.ts';
import { SectPr } from '../sections/SectPr.ts';
import { borderColor, borderSizes, lineKind } from './colorItems.ts';
import {
  byte,
  double,
  flag,
  type ItemField,
  ItemList,
  inner,
  long,
  onlyOn,
  part,
  readOnly,
  twips,
  within,
} from './ItemList.ts';
import { numberFormat } from './numberFormatItem.ts';
import { readReview, writeReview } from './reviewItems.ts';

/** Sides of paper that differ by less are the same, in millimetres. */
const samePaper = 1;

/** No page is without extent, whatever a file says. */
const positive = (field: ItemField<SectionPageSize>): ItemField<SectionPageSize> => ({
  ...field,
  // The wrapped field sets one side, but the wrapper does not know which, so both are remembered
  // and put back if they end at zero or below. With a width of 210 and a file that says 0, the
  // width stays 210.
  read(input, into, item, length) {
    const { W, H } = into;
    field.read(input, into, item, length);
    if (into.W <= 0) into.W = W;
    if (into.H <= 0) into.H = H;
  },
});

/**
 * Width and height have two forms in a file, millimetres and twips. Both are read into the same W
 * and H, but the millimetre forms are read-only, so a size goes out in twips alone.
 */
const size = new ItemList<SectionPageSize>(properties, [
  readOnly(positive(double<SectionPageSize>(Size.W, 'W'))),
  readOnly(positive(double<SectionPageSize>(Size.H, 'H'))),
  positive(twips<SectionPageSize>(Size.WTwips, 'W')),
  positive(twips<SectionPageSize>(Size.HTwips, 'H')),
  byte<SectionPageSize>(Size.Orientation, 'Orient'),
  {
    items: [Size.Code],
    read: ({ stream }, into) => {
      // The sides are stored beside the code as they stand when it is read, so that the writing
      // can tell whether the page has been resized since.
      into.paper = { code: stream.GetLong(), sides: into.sides };
    },
    // Pages of another size would be printed on the old paper.
    write({ memory }, framing, { paper, sides }) {
      // A code read with a side of 210 is still written when that side is 210.4, but not when it
      // is 211, as the difference is then no longer below 1. Without a remembered paper nothing is
      // written.
      if (paper?.sides.every((side, index) => Math.abs(side - sides[index]!) < samePaper))
        framing.long(memory, Size.Code, paper.code);
    },
  },
]);

/**
 * Each name is used as the code in millimetres, with Twips added as the code in twips, and as the
 * field of the margins, so its spelling has to fit all three.
 */
const sides = ['Left', 'Top', 'Right', 'Bottom', 'Header', 'Footer'] as const;
const margins = new ItemList<SectionPageMargins>(properties, [
  ...sides.map((side) => readOnly(double<SectionPageMargins>(Margin[side], side))),
  ...sides.map((side) => twips<SectionPageMargins>(Margin[`${side}Twips`], side)),
  twips<SectionPageMargins>(Margin.GutterTwips, 'Gutter'),
]);

const border = new ItemList<CDocumentBorder>(properties, [
  borderColor(Border.Color, Border.ColorTheme),
  ...borderSizes(Border.Sz, Border.Space),
  {
    items: [Border.Val],
    read: ({ stream }, into) => into.setValue(stream.GetLong()),
    // This value tells only whether there is a line, -1 for none and 1 for one. The kind of line
    // goes separately under ValueType.
    write: ({ memory }, framing, from) => framing.long(memory, Border.Val, from.IsNone() ? -1 : 1),
  },
  lineKind(Border.ValueType),
]);

const sidesOfPage = ['Bottom', 'Left', 'Right', 'Top'] as const;
const pageBorders = new ItemList<SectionPageBorders>(items, [
  byte<SectionPageBorders>(Border.Display, 'Display'),
  byte<SectionPageBorders>(Border.OffsetFrom, 'OffsetFrom'),
  byte<SectionPageBorders>(Border.ZOrder, 'ZOrder'),
  ...sidesOfPage.map((side) => {
    const field = inner<SectionPageBorders, CDocumentBorder>(Border[side], side, border, () => new CDocumentBorder());
    // A page without a line on a side says nothing of it.
    return {
      ...field,
      write: (out, framing, from) => (from[side].IsNone() ? undefined : field.write(out, framing, from)),
    } as ItemField<SectionPageBorders>;
  }),
]);

const lineNumbers = new ItemList<SectionLnNumType>(items, [
  long<SectionLnNumType>(L.CountBy, 'CountBy'),
  twips<SectionLnNumType>(L.Distance, 'Distance'),
  byte<SectionLnNumType>(L.Restart, 'Restart'),
  long<SectionLnNumType>(L.Start, 'Start'),
]);

const documentGrid = new ItemList<SectionDocGrid>(items, [
  byte<SectionDocGrid>(Grid.Type, 'Type'),
  twips<SectionDocGrid>(Grid.LinePitch, 'LinePitch'),
  long<SectionDocGrid>(Grid.CharSpace, 'CharSpace'),
]);

const pageNumbers = new ItemList<SectionPageNumType>(items, [
  {
    items: [Page.start],
    read({ stream }, into) {
      into.Start = stream.GetLong();
    },
    write({ memory }, framing, { Start }) {
      // A start of 0 is a real number and is written. A negative one means that the section has no
      // start of its own, so the item is left out.
      if (Start >= 0) framing.long(memory, Page.start, Start);
    },
  },
  {
    ...byte<SectionPageNumType>(Page.fmt, 'Format'),
    write({ memory }, framing, { Format }) {
      // Decimal is left unsaid, so a section read without this item keeps the format that its
      // record began with.
      if (Format !== c_oKweNumberingFormat.Decimal) framing.byte(memory, Page.fmt, Format);
    },
  },
  long<SectionPageNumType>(Page.chapStyle, 'ChapStyle'),
  byte<SectionPageNumType>(Page.chapSep, 'ChapSep'),
]);

/**
 * Footnotes and endnotes differ here only in the code of their position, which is why the caller
 * gives it as place. The codes in elsewhere are those that the caller deals with itself, as the
 * settings table does with the references to its special notes.
 */
export const noteItems = (place: number, elsewhere: readonly number[] = []): ItemList<FootnotePr> =>
  new ItemList<FootnotePr>(
    items,
    [
      byte<FootnotePr>(N.PrRestart, 'NumRestart'),
      numberFormat<FootnotePr>(
        N.PrFmt,
        ({ NumFormat }) => NumFormat,
        (into, format) => {
          into.NumFormat = format;
        },
      ),
      long<FootnotePr>(N.PrStart, 'NumStart'),
      byte<FootnotePr>(place, 'Pos'),
    ],
    { elsewhere },
  );

const columns = new ItemList<SectionColumns>(items, [
  flag<SectionColumns>(C.EqualWidth, 'EqualWidth'),
  {
    items: [C.Num],
    read({ stream }, into) {
      // There is at least one column, so a 0 or a negative number in a file becomes 1.
      into.Num = Math.max(1, stream.GetLong());
    },
    write: ({ memory }, framing, { Num }) => framing.long(memory, C.Num, Num),
  },
  onlyOn<SectionColumns>(C.Sep, 'Sep'),
  twips<SectionColumns>(C.Space, 'Space'),
  {
    items: [C.Column],
    read({ stream }, into, _item, length) {
      // Both measures begin at 0, so a column item that lacks one of them reads as 0 and not as
      // whatever the class starts with.
      const column = Object.assign(new SectionColumn(), { W: 0, Space: 0 });
      items.read(stream, length, (item) => {
        // The value is in twips whichever part it belongs to: 720 twips become 12.7 millimetres.
        const value = stream.GetLong() * g_dKoef_twips_to_mm;
        if (item === C.ColumnW) column.W = value;
        else if (item === C.ColumnSpace) column.Space = value;
      });
      into.Cols.push(column);
    },
    write({ memory }, framing, { Cols }) {
      // One item is written for each column, in order, since the reader appends a column for every
      // such item it meets. No columns means no items, while Num is still written by its own
      // field.
      for (const { W, Space } of Cols) {
        const mark = framing.open(memory, C.Column);
        items.long(memory, C.ColumnW, MMToTwips(W));
        items.long(memory, C.ColumnSpace, MMToTwips(Space));
        closeItem(memory, mark);
      }
    },
  },
]);

/**
 * One table serves both directions. A file value without a row is read as a break to the next
 * page, and a type without a row is not written.
 */
const breakTypes: readonly (readonly [file: number, type: number])[] = [
  [ESectionMark.sectionmarkContinuous, c_oKweSectionBreakType.Continuous],
  [ESectionMark.sectionmarkEvenPage, c_oKweSectionBreakType.EvenPage],
  [ESectionMark.sectionmarkNextColumn, c_oKweSectionBreakType.Column],
  [ESectionMark.sectionmarkNextPage, c_oKweSectionBreakType.NextPage],
  [ESectionMark.sectionmarkOddPage, c_oKweSectionBreakType.OddPage],
];

const settings: ItemField<SectPr> = {
  items: [T.setting],
  read({ stream, result }, into, _item, length) {
    properties.read(stream, length, (item) => {
      // Each setting here is a single byte. EvenAndOddHeaders belongs to the whole document, so
      // one section with a value other than 0 turns it on in the result, and a 0 in another
      // section does not turn it off.
      const value = stream.GetUChar();
      if (item === Settings.titlePg) into.TitlePage = value !== 0;
      else if (item === Settings.EvenAndOddHeaders && value) result.EvenAndOddHeaders = true;
      else if (item === Settings.SectionType)
        into.Type = breakTypes.find(([file]) => file === value)?.[1] ?? c_oKweSectionBreakType.NextPage;
    });
  },
  write({ memory }, framing, from) {
    const mark = framing.open(memory, T.setting);
    if (from.Get_TitlePage()) properties.byte(memory, Settings.titlePg, 1);
    // This is the global flag and no property of the section, so every section written while it is
    // on repeats it.
    if (EvenAndOddHeaders) properties.byte(memory, Settings.EvenAndOddHeaders, 1);
    const type = breakTypes.find(([, own]) => own === from.GetType());
    if (type) properties.byte(memory, Settings.SectionType, type[0]);
    closeItem(memory, mark);
  },
};

/** Sections name headers and footers by their places in the lists of all of them. The writer of the text adds them. */
const references: ItemField<SectPr> = {
  items: [T.headers, T.footers],
  read({ stream, result }, into, list, length) {
    // Headers and footers hold the same kind of inner item, so the code of the outer list is what
    // tells them apart.
    items.read(stream, length, (item) => {
      if (item === T.hdrftrelem) result.referToHeader(into, stream.GetLong(), list === T.headers);
    });
  },
  write() {},
};

/**
 * A part reads into a record that the section already has, so what a file leaves out keeps its
 * value. Line numbers and the grid are given a way to make their record, as a section may have
 * none.
 */
const formatting: readonly ItemField<SectPr>[] = [
  references,
  settings,
  part<SectPr, FootnotePr>(T.footnotePr, ({ FootnotePr }) => FootnotePr, noteItems(N.PrFntPos)),
  part<SectPr, FootnotePr>(T.endnotePr, ({ EndnotePr }) => EndnotePr, noteItems(N.PrEndPos)),
  part<SectPr, SectionPageSize>(T.pgSz, ({ PageSize }) => PageSize, size),
  part<SectPr, SectionPageMargins>(T.pgMar, ({ PageMargins }) => PageMargins, margins),
  {
    ...part<SectPr, SectionPageBorders>(T.pgBorders, ({ Borders }) => Borders, pageBorders),
    write(out, framing, { Borders }) {
      // Borders without a line on a side are still written when something was kept from the file
      // with them, or it would be lost on saving.
      if (sidesOfPage.some((side) => !Borders[side].IsNone()) || keptOf(Borders).length)
        within(out, framing, T.pgBorders, () => pageBorders.write(out, Borders));
    },
  },
  inner<SectPr, SectionLnNumType>(T.lnNumType, 'LnNumType', lineNumbers, () => new SectionLnNumType()),
  part<SectPr, SectionPageNumType>(T.pageNumType, ({ PageNumType }) => PageNumType, pageNumbers),
  part<SectPr, SectionColumns>(T.cols, ({ Columns }) => Columns, columns),
  onlyOn<SectPr>(T.rtlGutter, 'GutterRTL'),
  inner<SectPr, SectionDocGrid>(T.docGrid, 'DocGrid', documentGrid, () => new SectionDocGrid()),
];
/**
 * The same fields without the tracked change, so a former state cannot hold a further change
 * inside it.
 */
const before = new ItemList<SectPr>(items, formatting);

/** The properties of a section. A size or a margin that is left out stays as every section begins. */
export const sectionItems = new ItemList<SectPr>(items, [
  ...formatting,
  {
    items: [T.sectPrChange],
    read(input, into, _item, length) {
      const section = new SectPr(input.result.logicDocument);
      section.ReviewInfo = readReview(input, length, (part, size) => {
        // The former properties are read into a section of their own, made above, so the current
        // values of the section stay untouched.
        if (part === c_oSerRevision.sectPr) before.read(input, size, section);
      });
      into.PrChange = section;
    },
    write(out, framing, { PrChange: section }) {
      if (section)
        within(out, framing, T.sectPrChange, () => {
          // The details of the change come first, then the former properties in a frame of their
          // own, both inside the one item of the change.
          writeReview(out, section.ReviewInfo);
          within(out, items, c_oSerRevision.sectPr, () => before.write(out, section));
        });
    },
  },
]);
