/*
 * Maps the metadata part of a workbook, and the parts for rich values, their structures and their
 * types, between XML and binary items. Most of it is lists of fields built on loading, with the
 * exported lists as the roots of their parts. Two fields convert by hand, because files wrap
 * blocks in bk elements and extensions that the binary does not have. Much here is found by its
 * place, so blocks without content are still written and read rather than skipped.
 */
import {
  c_oSer_MetadataBlock,
  c_oSer_MetadataStringIndex,
  c_oSer_RichStructures,
  c_oSer_RichValue,
  c_oSer_FutureMetadataBlock as Future,
  c_oSer_MetadataMdxKPI as Kpi,
  c_oSer_MdxMetadata as Mdx,
  MdxFunction,
  MdxKPIProperty,
  c_oSer_MetadataMdxSet as MdxSet,
  MdxSetOrder,
  c_oSer_MetadataMdxTuple as MdxTuple,
  c_oSer_MetadataMemberProperty as MemberProperty,
  RichValueFallbackType,
  RichValueKeyType,
  c_oSer_Metadata as T,
  c_oSer_MetadataType as Type,
  c_oSer_RichValueTypesInfo as Types,
} from '#pravik/common/base/codes/binary/spreadsheetWorkbook.ts';
import { items, properties } from '#pravik/common/base/memory/itemFraming.ts';
import { attribute, type Field, group, List, value } from '../../binary/List.ts';
import { choice, hexLong, onOff, text, unsigned } from '../../xml/scalars.ts';
import { XmlElement, xml } from '../../xml/XmlElement.ts';
import { escapedText } from '../strings.ts';
import { attributesOf, ownLetters } from './fields.ts';

// What stands behind the metadata numbers of cells: formulas that fill several cells, and values of several fields.

const metadataType = new List(items, [
  ...attributesOf(Type, {
    Name: text,
    MinSupportedVersion: unsigned,
    GhostRow: onOff,
    GhostCol: onOff,
    Edit: onOff,
    Delete: onOff,
    Copy: onOff,
    PasteAll: onOff,
    PasteFormulas: onOff,
    PasteValues: onOff,
    PasteFormats: onOff,
    PasteComments: onOff,
    PasteDataValidation: onOff,
    PasteBorders: onOff,
    PasteColWidths: onOff,
    PasteNumberFormats: onOff,
    Merge: onOff,
    SplitFirst: onOff,
    SplitAll: onOff,
    RowColShift: onOff,
    ClearAll: onOff,
    ClearFormats: onOff,
    ClearContents: onOff,
    ClearComments: onOff,
    Assign: onOff,
    Coerce: onOff,
    CellMeta: onOff,
  }),
]);

/**
 * A block of records, of which the first counts: cells name blocks by their place, and the binary has the records one after
 * the other.
 */
const block: Field = {
  items: [c_oSer_MetadataBlock.MetadataRecord],
  elements: ['bk'],
  // Only the first rc is written: a bk with two records comes back with one. A bk without any
  // writes an empty record, since dropping it would shift the places of all later blocks.
  encode(out, framing, from) {
    const record = from.child('rc') ?? new XmlElement('rc');
    // The group is made at each call because metadataRecord is declared further down and has no
    // value yet while block is being built.
    group('rc', c_oSer_MetadataBlock.MetadataRecord, metadataRecord).encode(out, framing, record);
  },
  // Each record gets a bk of its own, so the third record in the binary is again the third block.
  decode(input, _item, length, into) {
    const record = new XmlElement('rc');
    metadataRecord.decode(input, length, record);
    into.add(xml('bk', {}, record));
  },
};
const metadataRecord = new List(items, [
  attribute('t', c_oSer_MetadataBlock.MetadataRecordType, unsigned),
  attribute('v', c_oSer_MetadataBlock.MetadataRecordValue, unsigned),
]);
/**
 * Shared by cell metadata and value metadata, which differ only in the item around them.
 */
const blocks = new List(items, [block], true);

const stringIndex = new List(items, [
  attribute('x', c_oSer_MetadataStringIndex.IndexValue, unsigned),
  attribute('s', c_oSer_MetadataStringIndex.StringIsSet, onOff),
]);
/**
 * Attribute names are the short ones of files. The colors are read as hexadecimal numbers, unlike
 * the indexes, which are decimal.
 */
const tuple = new List(items, [
  attribute('c', MdxTuple.IndexCount, unsigned),
  attribute('ct', MdxTuple.CultureCurrency, text),
  attribute('si', MdxTuple.StringIndex, unsigned),
  attribute('fi', MdxTuple.NumFmtIndex, unsigned),
  attribute('bc', MdxTuple.BackColor, hexLong),
  attribute('fc', MdxTuple.ForeColor, hexLong),
  attribute('i', MdxTuple.Italic, onOff),
  attribute('u', MdxTuple.Underline, onOff),
  attribute('st', MdxTuple.Strike, onOff),
  attribute('b', MdxTuple.Bold, onOff),
  group('n', MdxTuple.MetadataStringIndex, stringIndex),
]);
const set = new List(items, [
  attribute('ns', MdxSet.Index, unsigned),
  attribute('c', MdxSet.Count, unsigned),
  attribute('o', MdxSet.SortOrder, choice(MdxSetOrder)),
  group('n', MdxSet.MetadataStringIndex, stringIndex),
]);
const kpi = new List(items, [
  attribute('n', Kpi.NameIndex, unsigned),
  attribute('np', Kpi.Index, unsigned),
  attribute('p', Kpi.Property, choice(MdxKPIProperty)),
]);
const memberProperty = new List(items, [
  attribute('n', MemberProperty.NameIndex, unsigned),
  attribute('np', MemberProperty.Index, unsigned),
]);
/**
 * The four children are the forms that an entry can take: a tuple, a set, a member property or a
 * KPI. The list does not enforce that just one is there.
 */
const mdx = new List(items, [
  attribute('n', Mdx.NameIndex, unsigned),
  attribute('f', Mdx.FunctionTag, choice(MdxFunction)),
  group('t', Mdx.MdxTuple, tuple),
  group('ms', Mdx.MdxSet, set),
  group('p', Mdx.MdxMemeberProp, memberProperty),
  group('k', Mdx.MdxKPI, kpi),
]);

const dynamicArray = new List(items, [
  attribute('fDynamic', Future.DynamicArray, onOff),
  attribute('fCollapsed', Future.CollapsedArray, onOff),
]);
/**
 * These two uris mark the extensions that decoding wraps around known content. The binary does not
 * hold them for that content, so they must stay as they are for files to be understood.
 */
const arrayExtension = '{bdbb8cdc-fa1e-496e-a857-3c3f30c029c3}';
const richValueExtension = '{3e2802c4-a4d2-4d8b-9148-e3be6c30e623}';

/** What a block says stands in an extension of its own kind. */
const futureBlock: Field = {
  items: [Future.FutureMetadataBlock],
  elements: ['bk'],
  // Takes the content out of its extensions, as the binary has no wrapper for it. An extension
  // goes flat only if blockContent knows all its children; one unknown child keeps the extension
  // whole. An extension without children counts as known and adds nothing.
  encode(out, framing, from) {
    const holder = new XmlElement('bk');
    for (const extension of from.child('extLst')?.children ?? []) {
      const isKnown = extension.children.every(({ name }) => blockContent.elements.includes(name));
      holder.children.push(...(isKnown ? extension.children : [extension]));
    }
    group('bk', Future.FutureMetadataBlock, blockContent).encode(out, framing, holder);
  },
  // Puts back the wrappers that encoding took off: xlrd:rvb gets the uri for rich values, other
  // content the one for dynamic arrays, and an ext that was kept whole is not wrapped again. Two
  // known children give two extensions, even if they shared one before.
  decode(input, _item, length, into) {
    const holder = new XmlElement('bk');
    blockContent.decode(input, length, holder);
    const extensions = holder.children.map((child) =>
      child.name === 'ext'
        ? child
        : xml('ext', { uri: child.name === 'xlrd:rvb' ? richValueExtension : arrayExtension }, child),
    );
    // Without content, the bare bk is added so that the block keeps its place.
    into.add(extensions.length > 0 ? xml('bk', {}, xml('extLst', {}, extensions)) : holder);
  },
};
/**
 * futureBlock refers to this list only inside its functions, so it may stand below. Its element
 * names also decide which extensions encoding opens up.
 */
const blockContent = new List(items, [
  {
    items: [Future.RichValueBlock],
    elements: ['xlrd:rvb'],
    // The index is a bare number in the item, without a list around it. A missing or unreadable
    // index becomes 0.
    encode: (out, framing, from) => framing.long(out.memory, Future.RichValueBlock, Number(from.get('i')) || 0),
    decode: (input, _item, _length, into) => void into.add(xml('xlrd:rvb', { i: input.stream.GetULong() })),
  },
  group('xda:dynamicArrayProperties', Future.DynamicArrayProperties, dynamicArray),
]);
/**
 * The name tells to which metadata type the blocks belong; the blocks follow in the order of the
 * file.
 */
const futureMetadata = new List(items, [attribute('name', Future.Name, text), futureBlock]);

const strings = new List(items, [value('s', T.MetadataString, escapedText, 'v')], true);

/**
 * Metadata types are the only child here whose codes for the entries come from a table other than
 * T.
 */
export const metadata = new List(items, [
  group('metadataTypes', T.MetadataTypes, new List(items, [group('metadataType', Type.MetadataType, metadataType)])),
  group('metadataStrings', T.MetadataStrings, strings),
  group('mdxMetadata', T.MdxMetadata, new List(items, [group('mdx', T.Mdx, mdx)], true)),
  group('futureMetadata', T.FutureMetadata, futureMetadata),
  group('cellMetadata', T.CellMetadata, blocks),
  group('valueMetadata', T.ValueMetadata, blocks),
]);

/**
 * The fallback has its type in an attribute and its content as the element's own text, which is
 * why ownLetters stands here instead of a child field.
 */
const fallback = new List(items, [
  attribute('t', c_oSer_RichValue.FallbackType, choice(RichValueFallbackType)),
  ownLetters(c_oSer_RichValue.FallbackContent),
]);
/**
 * The values carry no names. They are told apart only by their order, which must match the order
 * of the keys in the structure that s points to.
 */
const richValue = new List(items, [
  attribute('s', c_oSer_RichValue.StructureIdx, unsigned),
  group('xlrd:fb', c_oSer_RichValue.Fallback, fallback),
  {
    items: [c_oSer_RichValue.Value],
    elements: ['xlrd:v'],
    encode: (out, framing, from) => framing.text(out.memory, c_oSer_RichValue.Value, from.text),
    decode: (input, _item, length, into) => void into.add(xml('xlrd:v', {}, input.stream.GetString2LE(length))),
  },
]);
export const richValues = new List(items, [group('xlrd:rv', c_oSer_RichValue.RichValue, richValue)], true);

const key = new List(properties, [
  attribute('n', c_oSer_RichStructures.KeyName, text),
  attribute('t', c_oSer_RichStructures.KeyType, choice(RichValueKeyType)),
]);
/**
 * A structure gives its keys in order, and rich values rely on that order; sorting or dropping
 * keys would assign values to the wrong names.
 */
const structure = new List(items, [
  attribute('t', c_oSer_RichStructures.Type, text),
  group('xlrd:k', c_oSer_RichStructures.ValueKey, key),
]);
export const richValueStructures = new List(items, [group('xlrd:s', c_oSer_RichStructures.Structure, structure)], true);

const keyFlag = new List(properties, [
  attribute('name', Types.FlagName, text),
  attribute('value', Types.FlagValue, onOff),
]);
const reservedKey = new List(items, [
  attribute('name', Types.ReservedKeyName, text),
  group('xlrd2:flag', Types.ReservedKeyFlags, keyFlag),
]);
/**
 * Used for single types as well as for the global flags, so that both read and write keys alike.
 */
const keyFlags = new List(items, [group('xlrd2:key', Types.ReservedKey, reservedKey)], true);
const richType = new List(items, [
  attribute('name', Types.Name, text),
  group('xlrd2:keyFlags', Types.KeyFlags, keyFlags),
]);
/**
 * The global flags have one level less than the types: keyFlags stands directly in global, but
 * within a type for each of the others.
 */
export const richValueTypes = new List(items, [
  group('xlrd2:global', Types.Global, new List(items, [group('xlrd2:keyFlags', Types.KeyFlags, keyFlags)])),
  group('xlrd2:types', Types.Types, new List(items, [group('xlrd2:type', Types.Type, richType)], true)),
]);
