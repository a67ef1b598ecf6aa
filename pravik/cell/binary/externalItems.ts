/*
 * Turns a workbook's links to other sources into item records and back. Reading goes from the list
 * to its entries and on to their items: a book is filled through nested `ItemList`s, from sheets
 * down to rows and cells, while OLE and DDE links are held as plain bytes. Writing takes the same
 * path from `workbook.externalReferences`. The lists within a book all fill one
 * `ExternalReference`, whereas the file's id and the portal's name are gathered beside it and set
 * when its entry ends.
 */
import { ECellTypeType } from '../../common/base/codes/binary/spreadsheetBinary.ts';
import {
  c_oSer_ExternalLinkTypes as T,
  c_oSerWorkbookTypes as W,
} from '../../common/base/codes/binary/spreadsheetWorkbook.ts';
import { closeItem, items } from '../../common/base/memory/itemFraming.ts';
import { byte, flag, type ItemField, ItemList, long, part, text } from '../../word/binary/ItemList.ts';
import { ExternalReference, OtherLink } from '../external/ExternalReference.ts';
import { completePathForLocalLinks } from '../external/localPaths.ts';
import { ExternalCell, ExternalDefinedName, ExternalRow, ExternalSheetDataSet } from '../external/sheetCache.ts';
import { errorNameOf, isForeignError } from '../sheet/cells/errorTexts.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { each, eachOf } from './each.ts';

// The other workbooks that formulas read, with the cells that are known of them.

const plainCell = new ItemList<ExternalCell>(items, [
  text(T.SheetDataRowCellRef, 'Ref'),
  byte(T.SheetDataRowCellType, 'CellType'),
  text(T.SheetDataRowCellValue, 'CellValue'),
  long(T.ValueMetadata, 'vm'),
]);
const cell: ItemField<ExternalRow> = {
  items: [T.SheetDataRowCell],
  read(input, { Cell }, _item, length) {
    const read = plainCell.read(input, length, new ExternalCell());
    const { CellType, CellValue: value } = read;
    const isError = CellType === ECellTypeType.celltypeError;
    // An error text that neither check knows is dropped, but the cell stays in its row with the
    // error type.
    if (isError && value !== null && !errorNameOf(value) && !isForeignError(value)) read.CellValue = null;
    Cell.push(read);
  },
  write(out, framing, { Cell }) {
    for (const one of Cell) {
      const mark = framing.open(out.memory, T.SheetDataRowCell);
      // Days are numbers here. Files with days of the kind that they mean have them as texts.
      const isDay = one.CellType === ECellTypeType.celltypeDate && Number.isFinite(Number(one.CellValue ?? ''));
      // With the value '45.5' a day goes out as a number; 'abc' gives NaN, so that cell keeps its
      // type. The type is changed on a clone, because writing must leave the cell in the workbook
      // as it is.
      plainCell.write(out, isDay ? Object.assign(one.clone(), { CellType: ECellTypeType.celltypeNumber }) : one);
      closeItem(out.memory, mark);
    }
  },
};
const row = new ItemList<ExternalRow>(items, [long(T.SheetDataRowR, 'R'), cell]);
const sheet = new ItemList<ExternalSheetDataSet>(items, [
  long(T.SheetDataSheetId, 'SheetId'),
  flag(T.SheetDataRefreshError, 'RefreshError'),
  eachOf(
    T.SheetDataRow,
    ({ Row }) => Row,
    row,
    () => new ExternalRow(),
  ),
]);
/**
 * Asks for no more than `SheetDataSet`, so that the book's writer below can pass a plain object
 * with a filtered array in place of a whole reference.
 */
const sheets: ItemField<Pick<ExternalReference, 'SheetDataSet'>> = eachOf(
  T.SheetData,
  ({ SheetDataSet }) => SheetDataSet,
  sheet,
  () => new ExternalSheetDataSet(),
);
const name = new ItemList<ExternalDefinedName>(items, [
  text(T.DefinedNameName, 'Name'),
  text(T.DefinedNameRefersTo, 'RefersTo'),
  long(T.DefinedNameSheetId, 'SheetId'),
]);

/**
 * The list has no object of its own: the same reference is handed on, and `field` fills its arrays
 * directly.
 */
const listIn = (item: number, field: ItemField<ExternalReference>): ItemField<ExternalReference> =>
  part(item, (reference) => reference, new ItemList<ExternalReference>(items, [field], { within: item }));

const book = new ItemList<ExternalReference>(items, [
  text(T.Id, 'Id'),
  text(T.PathKind, 'PathKind'),
  listIn(
    T.SheetNames,
    each(
      T.SheetName,
      ({ SheetNames }) => SheetNames,
      ({ stream }, length) => stream.GetString2LE(length),
      ({ memory }, framing, sheetName) => framing.text(memory, T.SheetName, sheetName),
    ),
  ),
  listIn(
    T.DefinedNames,
    eachOf(
      T.DefinedName,
      ({ DefinedNames }) => DefinedNames,
      name,
      () => new ExternalDefinedName(),
    ),
  ),
  listIn(T.SheetDataSet, {
    ...sheets,
    // A silent set is left out while it has no rows; one with rows is written like the others. The
    // filter makes a new array, so the reference keeps its silent sets.
    write: (out, framing, { SheetDataSet }) =>
      sheets.write(out, framing, {
        SheetDataSet: SheetDataSet.filter(({ isSilent, Row }) => !isSilent || Row.length > 0),
      }),
  }),
]);

export const externalReferences: ItemField<Workbook> = {
  items: [W.ExternalReferences],
  read(input, workbook, _item, length) {
    const { stream } = input;
    const links: Workbook['externalReferences'][number][] = [];
    items.read(stream, length, (entry, size) => {
      if (entry !== W.ExternalReference) return;
      // Starts as null for every entry, so ids in an entry without a book can't end up on the book
      // of an earlier one.
      let reference: ExternalReference | null = null;
      let [fileKey, instanceId] = ['', ''];
      items.read(stream, size, (item, count) => {
        // Copies the bytes, so a kept link doesn't hold on to the buffer of the whole file.
        const bytes = (): Uint8Array => stream.data.slice(stream.cur, stream.cur + count);
        if (item === W.ExternalBook) {
          reference = book.read(input, count, new ExternalReference());
          if (reference.Id && !reference.PathKind) reference.Id = completePathForLocalLinks(reference.Id);
          // Comes after the whole book is read, when each set has all its rows.
          for (const set of reference.SheetDataSet) set.endReading();
          links.push(reference);
        } else if (item === W.OleLink) links.push(new OtherLink(1, bytes()));
        else if (item === W.DdeLink) links.push(new OtherLink(2, bytes()));
        else if (item === W.ExternalFileId) fileKey = stream.GetString2LE(count);
        else if (item === W.ExternalPortalName) instanceId = stream.GetString2LE(count);
      });
      // Waits for the end of the entry, since the ids may stand before or after the book. Without
      // a book they are dropped. The cast is needed because TypeScript doesn't see the assignment
      // inside the callback and takes `reference` to be null here.
      if (fileKey || instanceId) (reference as ExternalReference | null)?.setReferenceData(fileKey, instanceId);
    });
    workbook.externalReferences = links;
  },
  write(out, framing, { externalReferences: links }) {
    if (links.length === 0) return;
    const { memory } = out;
    const list = framing.open(memory, W.ExternalReferences);
    for (const link of links) {
      const entry = items.open(memory, W.ExternalReference);
      const { fileKey, instanceId } = link.referenceData ?? {};
      if (fileKey) items.text(memory, W.ExternalFileId, fileKey);
      if (instanceId) items.text(memory, W.ExternalPortalName, instanceId);
      // Type 1 and OleLink belong together, as do 2 and DdeLink; reading must use the same
      // numbers, or a link returns as the other kind.
      if (link instanceof OtherLink) items.bytes(memory, link.Type === 1 ? W.OleLink : W.DdeLink, link.Buffer);
      else {
        const mark = items.open(memory, W.ExternalBook);
        book.write(out, link);
        closeItem(memory, mark);
      }
      closeItem(memory, entry);
    }
    closeItem(memory, list);
  },
};
