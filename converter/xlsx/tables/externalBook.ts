/*
 * Converts references to other workbooks between parts of the package and nested items of the
 * binary workbook. Encoding opens the part behind a reference's r:id and writes either a book,
 * field by field, or a DDE or OLE link as XML text. Decoding adds a part, reads the items into an
 * externalLink root, and leaves a reference that holds the part's id. A book's address lives in
 * the relationships of its part, so both directions enter that part with inPart before they touch
 * the fields of the book.
 */
import { ECellTypeType } from '#pravik/common/base/codes/binary/spreadsheetBinary.ts';
import {
  c_oSer_ExternalLinkTypes as T,
  c_oSerWorkbookTypes as W,
} from '#pravik/common/base/codes/binary/spreadsheetWorkbook.ts';
import { closeItem, items } from '#pravik/common/base/memory/itemFraming.ts';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import { attribute, type Field, group, List } from '../../binary/List.ts';
import { inPart, type TargetLinks } from '../../binary/state.ts';
import { letters } from '../../drawingml/charts/members.ts';
import { encodeSource, readSource } from '../../package/source.ts';
import { choice, onOff, text, unsigned } from '../../xml/scalars.ts';
import { XmlElement } from '../../xml/XmlElement.ts';
import { escapedText } from '../strings.ts';
import { val } from './fields.ts';

// Another workbook that formulas refer to: its address, and what is known of its cells.

const pathRelation = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships/externalLinkPath';
/** Addresses that lead from a folder of the program, as that of somebody's own macros does, or from nowhere. */
const otherPaths = 'http://schemas.microsoft.com/office/2006/relationships/xlExternalLinkPath/';
/**
 * Each name serves twice: as the end of a relationship type, through relationOfPath, and as the
 * text of the PathKind item. Changing one changes both the files and the binary.
 */
export const pathKinds = ['xlStartup', 'xlAlternateStartup', 'xlLibrary', 'xlPathMissing'] as const;

/** The relationship to another workbook. Without a kind, its address leads from the folder of this one. */
export const relationOfPath = (kind?: string): string => (kind ? otherPaths + kind : pathRelation);

/** The address, as it stands in the relationship: that is made when both items are known. */
const address: Field = {
  items: [T.Id, T.PathKind],
  // The id is looked up in the part that inPart has entered, not in the workbook's. An id without
  // a target writes neither item. A path with the plain relationship writes the address alone, and
  // decoding then finds no kind.
  encode(out, framing, from) {
    const id = from.get('r:id') ?? '';
    const target = out.part.target(id);
    if (!target) return;
    framing.text(out.memory, T.Id, target);
    const kind = pathKinds.find((name) => out.part.idsOf(relationOfPath(name)).includes(id));
    if (kind) framing.text(out.memory, T.PathKind, kind);
  },
  // Both items end here, and neither result is final: the address is parked under r:id though it
  // is no id yet, and the kind under an attribute that relate takes off again.
  decode: ({ stream }, item, length, into) => into.set(item === T.Id ? 'r:id' : 'kind', stream.GetString2LE(length)),
};

/**
 * Must run after the whole book is decoded, since address and kind arrive as separate items and
 * the relationship needs both. The key is the relationship type, a space and the address; a book
 * without an address gets unknown.xlsx.
 */
function relate(book: XmlElement, links: TargetLinks): void {
  const relation = relationOfPath(book.get('kind'));
  book.remove('kind');
  book.set('r:id', links.kept(`${relation} ${book.get('r:id') ?? 'unknown.xlsx'}`) ?? '');
}

const name = new List(items, [
  attribute('name', T.DefinedNameName, escapedText),
  attribute('refersTo', T.DefinedNameRefersTo, text),
  attribute('sheetId', T.DefinedNameSheetId, unsigned),
]);
const cell = new List(items, [
  attribute('r', T.SheetDataRowCellRef, text),
  attribute(
    't',
    T.SheetDataRowCellType,
    choice({
      b: ECellTypeType.celltypeBool,
      d: ECellTypeType.celltypeDate,
      n: ECellTypeType.celltypeNumber,
      e: ECellTypeType.celltypeError,
      s: ECellTypeType.celltypeSharedString,
      str: ECellTypeType.celltypeStr,
      inlineStr: ECellTypeType.celltypeInlineStr,
    }),
  ),
  attribute('vm', T.ValueMetadata, unsigned),
  letters('v', T.SheetDataRowCellValue),
]);
const row = new List(items, [attribute('r', T.SheetDataRowR, unsigned), group('cell', T.SheetDataRowCell, cell)]);
const sheet = new List(items, [
  attribute('sheetId', T.SheetDataSheetId, unsigned),
  attribute('refreshError', T.SheetDataRefreshError, onOff),
  group('row', T.SheetDataRow, row),
]);

/**
 * The address comes from relationships and the other three fields from child elements, so this
 * list must be encoded and decoded inside inPart.
 */
const externalBook = new List(items, [
  address,
  group('sheetNames', T.SheetNames, new List(items, [val('sheetName', T.SheetName, escapedText)], true)),
  group('definedNames', T.DefinedNames, new List(items, [group('definedName', T.DefinedName, name)], true)),
  group('sheetDataSet', T.SheetDataSet, new List(items, [group('sheetData', T.SheetData, sheet)], true)),
]);

/** A link to what is no workbook is kept as it is. */
const otherLinks: Readonly<Record<string, number | undefined>> = { ddeLink: W.DdeLink, oleLink: W.OleLink };

/** Formulas name the references of a workbook by their places: one that is lost leaves its place to an empty book. */
export const externalReference: Field = {
  items: [W.ExternalReference],
  elements: ['externalReference'],
  // The outer item is opened whether or not the part can be read, because formulas count
  // references by place. A missing part, or a root without children, ends as an ExternalBook item
  // with nothing in it.
  encode(out, framing, from) {
    const part = out.part.open(from.get('r:id') ?? '');
    const link = part?.readRoot()?.children[0];
    const mark = framing.open(out.memory, W.ExternalReference);
    const other = link && otherLinks[link.name];
    // Only the first child of the root decides the case: ddeLink and oleLink are found in
    // otherLinks and go as text, while other names fall through to the book.
    if (part && link && other !== undefined) items.text(out.memory, other, encodeSource(part.links, link));
    else {
      const book = items.open(out.memory, W.ExternalBook);
      const source = part && link ? { links: part.links, link } : undefined;
      if (source) inPart(out, source.links, () => externalBook.encode(out, source.link));
      closeItem(out.memory, book);
    }
    closeItem(out.memory, mark);
  },
  // The reference is added even if no known item was found, so that later references keep their
  // places.
  decode(input, _item, length, into) {
    const id = input.part.add(Types.externalWorkbook, (links) => {
      const root = new XmlElement('externalLink');
      items.read(input.stream, length, (item, size) => {
        if (item === W.ExternalBook) {
          const book = root.add(new XmlElement('externalBook'));
          // The fields are read first and related second, both against the links of the new part
          // rather than those of the workbook.
          inPart(input, links, () => externalBook.decode(input, size, book));
          relate(book, links);
        } else if (item === W.DdeLink || item === W.OleLink) {
          const link = readSource(links, input.stream.GetString2LE(size));
          if (link) root.add(link);
        }
      });
      return root;
    });
    into.add(new XmlElement('externalReference', { 'r:id': id }));
  },
};
