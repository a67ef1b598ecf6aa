/*
 * Defines the undoable edits of a section: each class joins a number from the history items, a
 * kind that copies, compares, writes and reads the value, and a setter that puts a value into a
 * `SectPr`. Small builders make most of them, according to whether the value sits in one of the
 * section's records, on the section itself or in a header or footer slot. Edits whose values
 * belong together, such as width and height, share one change. The order in which a kind writes
 * its values is the order in which it must read them.
 */
import * as items from '../../common/base/codes/historyItems.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { isSameKept, type KeptItems, readKept, writeKept } from '../../common/base/records/keptItems.ts';
import { bool, byte, double, long, nested } from '../../common/base/records/kinds.ts';
import type { FieldKind } from '../../common/base/records/record.ts';
import { documentBorder } from '../../common/formatting/CDocumentBorder.ts';
import { reviewInfo } from '../../common/formatting/TrackedFormattingChange.ts';
import { registerChange } from '../../common/history/changes/CChangesBase.ts';
import {
  type Maybe,
  type PropertyChangeClass,
  propertyChange,
} from '../../common/history/changes/CChangesBaseProperty.ts';
import { objectById } from '../../common/history/changes/objectKinds.ts';
import type { FootnotePr } from './FootnotePr.ts';
import {
  SectionDocGrid,
  SectionLnNumType,
  type SectionPageBorders,
  type SectionPageMargins,
  type SectionPageNumType,
} from './pageRecords.ts';
import { type SectionColumn, type SectionColumns, sectionColumnList } from './SectionColumns.ts';
import type { SectPr } from './SectPr.ts';
import type { HeaderFooter } from './sectionServices.ts';

/** Lengths that change together. */
function lengths<Name extends string>(...names: readonly Name[]): FieldKind<Readonly<Record<Name, number>>> {
  // The names double as the layout of the written data: plain doubles follow each other in the
  // order of the arguments, with no names or count between them. `lengths('W', 'H')` writes the
  // width and then the height, so swapping the arguments would swap the two when older data is
  // read.
  type Lengths = Record<Name, number>;
  return {
    copy: (value) => ({ ...value }),
    // Compares the listed names alone, and exactly: 210 and 210.0001 count as different lengths.
    isEqual: (first, second) => names.every((name) => first[name] === second[name]),
    write(writer, value) {
      for (const name of names) writer.WriteDouble(value[name]);
    },
    // `map` calls the reader once per name, from first to last, which is what keeps it in step
    // with `write`.
    read: (reader) => Object.fromEntries(names.map((name) => [name, reader.GetDouble()])) as Lengths,
  };
}

/** The fields that hold records: a change sets one field of one of them. */
interface Records {
  /**
   * The keys have to be names of fields in `SectPr` as well, because `inRecord` looks the record
   * up by them. Line numbers and the grid are not among them: a section may have none, so they are
   * replaced whole further down.
   */
  PageMargins: SectionPageMargins;
  Borders: SectionPageBorders;
  PageNumType: SectionPageNumType;
  Columns: SectionColumns;
  FootnotePr: FootnotePr;
  EndnotePr: FootnotePr;
}

/**
 * Builds a change for a single field of a record. The record itself stays the same object, so
 * whoever holds it sees the new value, and it has to exist by the time the change is applied:
 * `Object.assign` throws on a missing target.
 */
const inRecord = <Value, Name extends keyof Records>(
  type: number,
  kind: FieldKind<Value>,
  record: Name,
  field: keyof Records[Name],
): PropertyChangeClass<SectPr, Value> =>
  propertyChange(type, kind, (section: SectPr, value) => {
    // Null is stored as undefined, the way these records leave a field unset. Since `??` looks for
    // nothing else, a page number start of 0 or a `Sep` of false gets through unchanged.
    Object.assign(section[record], { [field]: value ?? undefined });
  });

const inSection = <Value>(
  type: number,
  kind: FieldKind<Value>,
  field: 'Type' | 'GutterRTL' | 'TitlePage',
): PropertyChangeClass<SectPr, Value> =>
  propertyChange(type, kind, (section: SectPr, value) => {
    // Unlike in `inRecord`, the value is stored as it comes, a null included.
    Object.assign(section, { [field]: value });
  });

export const CChangesSectionType = inSection(items.historyitem_Section_Type, byte, 'Type');
export const CChangesSectionGutterRTL = inSection(items.historyitem_Section_GutterRTL, bool, 'GutterRTL');
export const CChangesSectionTitlePage = inSection(items.historyitem_Section_TitlePage, bool, 'TitlePage');

// The page

export const CChangesSectionPageSize = propertyChange(
  items.historyitem_Section_PageSize,
  lengths('W', 'H'),
  ({ PageSize }: SectPr, size) => {
    // `size` holds only `W` and `H`, so the orientation and `paper` stay as they are. A missing
    // size changes nothing, because `Object.assign` skips null and undefined sources.
    Object.assign(PageSize, size);
  },
);
export const CChangesSectionPageOrient = propertyChange(
  items.historyitem_Section_PageOrient,
  byte,
  ({ PageSize }: SectPr, orientation) => {
    // Sets the orientation alone. It does not swap width and height; turning a page takes a change
    // of the size, too.
    Object.assign(PageSize, { Orient: orientation });
  },
);
export const CChangesSectionPageMargins = propertyChange(
  items.historyitem_Section_PageMargins,
  lengths('L', 'T', 'R', 'B'),
  ({ PageMargins }: SectPr, margins) => {
    // Without margins there is nothing to read `L` to `B` from, so the old ones stay.
    if (!margins) return;
    // The short names of the change differ from those of the record, so each side is copied by
    // hand. Header, footer and gutter are left alone, as they have changes of their own.
    PageMargins.Left = margins.L;
    PageMargins.Top = margins.T;
    PageMargins.Right = margins.R;
    PageMargins.Bottom = margins.B;
  },
);
export const CChangesSectionPageMarginHeader = inRecord(
  items.historyitem_Section_PageMarginHeader,
  double,
  'PageMargins',
  'Header',
);
export const CChangesSectionPageMarginFooter = inRecord(
  items.historyitem_Section_PageMarginFooter,
  double,
  'PageMargins',
  'Footer',
);
export const CChangesSectionGutter = inRecord(items.historyitem_Section_Gutter, double, 'PageMargins', 'Gutter');

/**
 * Keyed by the names of the sides in `Borders`, so that code can pick the change by the side. Each
 * one replaces the whole border of its side.
 */
export const borderChanges = {
  Top: inRecord(items.historyitem_Section_Borders_Top, documentBorder, 'Borders', 'Top'),
  Left: inRecord(items.historyitem_Section_Borders_Left, documentBorder, 'Borders', 'Left'),
  Right: inRecord(items.historyitem_Section_Borders_Right, documentBorder, 'Borders', 'Right'),
  Bottom: inRecord(items.historyitem_Section_Borders_Bottom, documentBorder, 'Borders', 'Bottom'),
};
export const CChangesSectionBordersDisplay = inRecord(
  items.historyitem_Section_Borders_Display,
  byte,
  'Borders',
  'Display',
);
export const CChangesSectionBordersOffsetFrom = inRecord(
  items.historyitem_Section_Borders_OffsetFrom,
  byte,
  'Borders',
  'OffsetFrom',
);
export const CChangesSectionBordersZOrder = inRecord(
  items.historyitem_Section_Borders_ZOrder,
  byte,
  'Borders',
  'ZOrder',
);

// Headers and footers

export type HeaderFooterSlot =
  'HeaderFirst' | 'HeaderEven' | 'HeaderDefault' | 'FooterFirst' | 'FooterEven' | 'FooterDefault';

/** The section as it was before a tracked change of it. */
export const CChangesSectionPrChange = propertyChange(
  items.historyitem_Section_PrChange,
  objectById<SectPr>(),
  (section: SectPr, before) => {
    // A section without a tracked change holds null here, never undefined.
    section.PrChange = before ?? null;
    // Told only after the field is set, so that the document finds the new state. A section
    // without a document, or a document without this handler, is passed over.
    section.LogicDocument?.onSectionReviewed?.(section);
  },
);

export const CChangesSectionReviewInfo = propertyChange(
  items.historyitem_Section_ReviewInfo,
  reviewInfo,
  (section: SectPr, info) => {
    section.ReviewInfo = info ?? undefined;
  },
);

const keptItems: FieldKind<KeptItems> = {
  // Hands back the same object. Kept items must therefore be replaced as a whole: whoever alters
  // them in place alters them for every holder.
  copy: (kept) => kept,
  isEqual: isSameKept,
  write: writeKept,
  read: readKept,
};

export const CChangesSectionKept = propertyChange(
  items.historyitem_Section_Kept,
  keptItems,
  (section: SectPr, kept) => {
    section.kept = kept ?? undefined;
  },
);

const headerFooter = objectById<HeaderFooter>();
const inSlot = (type: number, slot: HeaderFooterSlot): PropertyChangeClass<SectPr, HeaderFooter | null> =>
  propertyChange(type, headerFooter, (section: SectPr, value) => {
    // An empty slot is null, whether the change carries null or undefined.
    section[slot] = value ?? null;
  });

/**
 * The type demands an entry for each slot, so a slot added to `HeaderFooterSlot` does not compile
 * until it has its change here.
 */
export const slotChanges: Readonly<Record<HeaderFooterSlot, PropertyChangeClass<SectPr, HeaderFooter | null>>> = {
  HeaderFirst: inSlot(items.historyitem_Section_Header_First, 'HeaderFirst'),
  HeaderEven: inSlot(items.historyitem_Section_Header_Even, 'HeaderEven'),
  HeaderDefault: inSlot(items.historyitem_Section_Header_Default, 'HeaderDefault'),
  FooterFirst: inSlot(items.historyitem_Section_Footer_First, 'FooterFirst'),
  FooterEven: inSlot(items.historyitem_Section_Footer_Even, 'FooterEven'),
  FooterDefault: inSlot(items.historyitem_Section_Footer_Default, 'FooterDefault'),
};

// Page numbers

export const CChangesSectionPageNumStart = inRecord(
  items.historyitem_Section_PageNumStart,
  long,
  'PageNumType',
  'Start',
);
export const CChangesSectionPageNumFormat = inRecord(
  items.historyitem_Section_PageNumFormat,
  long,
  'PageNumType',
  'Format',
);
export const CChangesSectionPageNumChapStyle = inRecord(
  items.historyitem_Section_PageNumChapStyle,
  long,
  'PageNumType',
  'ChapStyle',
);
export const CChangesSectionPageNumChapSep = inRecord(
  items.historyitem_Section_PageNumChapSep,
  byte,
  'PageNumType',
  'ChapSep',
);

// Columns

export const CChangesSectionColumnsEqualWidth = inRecord(
  items.historyitem_Section_Columns_EqualWidth,
  bool,
  'Columns',
  'EqualWidth',
);
export const CChangesSectionColumnsNum = inRecord(items.historyitem_Section_Columns_Num, long, 'Columns', 'Num');
export const CChangesSectionColumnsSpace = inRecord(
  items.historyitem_Section_Columns_Space,
  double,
  'Columns',
  'Space',
);
export const CChangesSectionColumnsSep = inRecord(items.historyitem_Section_Columns_Sep, bool, 'Columns', 'Sep');

/** Both lists are always there, so they travel without flags. */
export class CChangesSectionColumnsSetCols extends inRecord<SectionColumn[], 'Columns'>(
  items.historyitem_Section_Columns_Cols,
  sectionColumnList,
  'Columns',
  'Cols',
) {
  override WriteToBinary(writer: CMemory): void {
    // A missing list is written as an empty one, so it comes back as `[]` and not as undefined.
    sectionColumnList.write(writer, this.New ?? []);
    sectionColumnList.write(writer, this.Old ?? []);
  }

  override ReadFromBinary(reader: FT_Stream2): void {
    // The new list comes first, as it was written. With no flags or names in the data, reading in
    // another order would swap undo and redo without any error.
    this.New = sectionColumnList.read(reader, this);
    this.Old = sectionColumnList.read(reader, this);
  }
}
// The class above extends one that was built for the same number, so it is registered itself: the
// number has to lead to the class with the matching pair of methods.
registerChange(items.historyitem_Section_Columns_Cols, CChangesSectionColumnsSetCols);

// Notes

type NoteChanges = Readonly<
  Record<keyof Pick<FootnotePr, 'Pos' | 'NumFormat' | 'NumStart' | 'NumRestart'>, PropertyChangeClass<SectPr, number>>
>;

export const footnoteChanges: NoteChanges = {
  Pos: inRecord(items.historyitem_Section_FootnotePos, byte, 'FootnotePr', 'Pos'),
  NumFormat: inRecord(items.historyitem_Section_FootnoteNumFormat, long, 'FootnotePr', 'NumFormat'),
  NumStart: inRecord(items.historyitem_Section_FootnoteNumStart, long, 'FootnotePr', 'NumStart'),
  NumRestart: inRecord(items.historyitem_Section_FootnoteNumRestart, byte, 'FootnotePr', 'NumRestart'),
};
/**
 * Repeats the four fields for endnotes. Both records are of the type `FootnotePr`, so the compiler
 * cannot tell them apart here; the record's name and the item numbers must agree by hand.
 */
export const endnoteChanges: NoteChanges = {
  Pos: inRecord(items.historyitem_Section_EndnotePos, byte, 'EndnotePr', 'Pos'),
  NumFormat: inRecord(items.historyitem_Section_EndnoteNumFormat, long, 'EndnotePr', 'NumFormat'),
  NumStart: inRecord(items.historyitem_Section_EndnoteNumStart, long, 'EndnotePr', 'NumStart'),
  NumRestart: inRecord(items.historyitem_Section_EndnoteNumRestart, byte, 'EndnotePr', 'NumRestart'),
};

// Line numbers

const lineNumbers = nested(() => SectionLnNumType);

export const CChangesSectionLnNumType = propertyChange(
  items.historyitem_Section_LnNumType,
  lineNumbers,
  (section: SectPr, value: Maybe<SectionLnNumType>) => {
    // The record is replaced as a whole, and undefined means that the lines have no numbers.
    section.LnNumType = value ?? undefined;
  },
);

const documentGrid = nested(() => SectionDocGrid);

export const CChangesSectionDocGrid = propertyChange(
  items.historyitem_Section_DocGrid,
  documentGrid,
  (section: SectPr, value: Maybe<SectionDocGrid>) => {
    // As with line numbers, undefined stands for a section that has no grid of its own.
    section.DocGrid = value ?? undefined;
  },
);
