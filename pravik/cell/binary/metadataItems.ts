/*
 * Describes how a workbook's metadata is laid out in items, for reading and writing alike.
 * `metadataItems` is the entry point and fills one `CMetadata`: its types, its future metadata
 * with their blocks and extensions, and two lists of records, for cells and for values. The lists
 * for types and records have no object of their own, so their entries go straight into arrays of
 * that `CMetadata`.
 */
import {
  c_oSer_FutureMetadataBlock as Future,
  c_oSer_MetadataBlock as Record,
  c_oSer_Metadata as T,
  c_oSer_MetadataType as Type,
} from '../../common/base/codes/binary/spreadsheetWorkbook.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import { flag, type ItemField, ItemList, inner, long, part, text, within } from '../../word/binary/ItemList.ts';
import {
  CDynamicArrayProperties,
  CFutureMetadata,
  CFutureMetadataBlock,
  type CMetadata,
  CMetadataBlockExt,
  CMetadataRecord,
  CMetadataType,
  CRichValueBlock,
} from '../metadata/CMetadata.ts';
import { eachOf } from './each.ts';

const typeItems = new ItemList<CMetadataType>(items, [
  text(Type.Name, 'name'),
  long(Type.MinSupportedVersion, 'minSupportedVersion'),
  flag(Type.GhostRow, 'ghostRow'),
  flag(Type.GhostCol, 'ghostCol'),
  flag(Type.Edit, 'edit'),
  flag(Type.Delete, 'delete'),
  flag(Type.Copy, 'copy'),
  flag(Type.PasteAll, 'pasteAll'),
  flag(Type.PasteFormulas, 'pasteFormulas'),
  flag(Type.PasteValues, 'pasteValues'),
  flag(Type.PasteFormats, 'pasteFormats'),
  flag(Type.PasteComments, 'pasteComments'),
  flag(Type.PasteDataValidation, 'pasteDataValidation'),
  flag(Type.PasteBorders, 'pasteBorders'),
  flag(Type.PasteColWidths, 'pasteColWidths'),
  flag(Type.PasteNumberFormats, 'pasteNumberFormats'),
  flag(Type.Merge, 'merge'),
  flag(Type.SplitFirst, 'splitFirst'),
  flag(Type.SplitAll, 'splitAll'),
  flag(Type.RowColShift, 'rowColShift'),
  flag(Type.ClearAll, 'clearAll'),
  flag(Type.ClearFormats, 'clearFormats'),
  flag(Type.ClearContents, 'clearContents'),
  flag(Type.ClearComments, 'clearComments'),
  flag(Type.Assign, 'assign'),
  flag(Type.Coerce, 'coerce'),
  flag(Type.CellMeta, 'cellMeta'),
]);

const records = (item: number, listOf: (metadata: CMetadata) => CMetadataRecord[]): ItemField<CMetadata> => {
  // `Record` is the imported table of item numbers here and hides TypeScript's utility type of
  // that name throughout the module.
  const recordItems = new ItemList<CMetadataRecord>(items, [
    long(Record.MetadataRecordType, 't'),
    long(Record.MetadataRecordValue, 'v'),
  ]);
  const record = eachOf(Record.MetadataRecord, listOf, recordItems, () => new CMetadataRecord());
  // Cell and value metadata share this layout and differ in the outer item and the array that
  // `listOf` picks. That array must be the one held by the metadata, not a copy, because reading
  // pushes into it.
  return part(item, (metadata) => metadata, new ItemList<CMetadata>(items, [record], { within: item }));
};

const extensionItems = new ItemList<CMetadataBlockExt>(items, [
  {
    items: [Future.RichValueBlock],
    read({ stream }, into) {
      into.richValueBlock = new CRichValueBlock(stream.GetULong());
    },
    write({ memory }, framing, { richValueBlock }) {
      // Tests the object and not its number, so a block whose `i` is 0 is written too; null means
      // that the extension had no such item.
      if (richValueBlock) framing.long(memory, Future.RichValueBlock, richValueBlock.i);
    },
  },
  inner(
    Future.DynamicArrayProperties,
    'dynamicArrayProperties',
    new ItemList<CDynamicArrayProperties>(items, [
      flag(Future.DynamicArray, 'fDynamic'),
      flag(Future.CollapsedArray, 'fCollapsed'),
    ]),
    () => new CDynamicArrayProperties(),
  ),
]);

const futureItems = new ItemList<CFutureMetadata>(items, [
  text(Future.Name, 'name'),
  {
    items: [Future.FutureMetadataBlock],
    read(input, { futureMetadataBlocks }, _item, length) {
      // All items of a block go into a single extension: one with both a rich value block and
      // dynamic array properties gives an `extLst` of length 1 that holds both.
      futureMetadataBlocks.push(
        new CFutureMetadataBlock([extensionItems.read(input, length, new CMetadataBlockExt())]),
      );
    },
    write(out, framing, { futureMetadataBlocks }) {
      for (const { extLst } of futureMetadataBlocks)
        within(out, framing, Future.FutureMetadataBlock, () => {
          // The extensions of a block share its one item, with nothing between them to tell where
          // one ends. A block with two extensions is therefore read back as a block with one.
          for (const extension of extLst) extensionItems.write(out, extension);
        });
    },
  },
]);

/** The metadata of a workbook. */
export const metadataItems = new ItemList<CMetadata>(items, [
  part(
    T.MetadataTypes,
    (metadata) => metadata,
    new ItemList<CMetadata>(
      items,
      [
        eachOf(
          Type.MetadataType,
          ({ metadataTypes }) => metadataTypes,
          typeItems,
          () => new CMetadataType(),
        ),
      ],
      { within: T.MetadataTypes },
    ),
  ),
  eachOf(
    T.FutureMetadata,
    ({ aFutureMetadata }) => aFutureMetadata,
    futureItems,
    () => new CFutureMetadata(),
  ),
  records(T.CellMetadata, ({ cellMetadata }) => cellMetadata),
  records(T.ValueMetadata, ({ valueMetadata }) => valueMetadata),
]);
