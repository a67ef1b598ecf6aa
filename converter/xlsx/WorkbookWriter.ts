/*
 * Turns the main table of a spreadsheet's binary into the parts of a workbook package. `write`
 * first notes where each table lies and then reads them in the order that the output needs,
 * whatever their order in the stream. Styles and shared texts come before the sheets, which get
 * their counts; the workbook's element is read before the sheets but written after them, since
 * windows, pivot caches, filters and the list of sheets depend on what they held. While tables are
 * decoded, `part` says whose relationships are being added to, and the pivot maps collect what
 * decoding reports.
 */
import { c_oSer_OtherType, SpreadsheetTable as Table } from '#pravik/common/base/codes/binary/spreadsheetBinary.ts';
import { CMemory } from '#pravik/common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '#pravik/common/base/memory/FT_Stream2.ts';
import { items } from '#pravik/common/base/memory/itemFraming.ts';
import { type PartType, Types } from '#pravik/common/xml/package/partTypes.ts';
import type { Body } from '../binary/state.ts';
import { equation, equationAlignment } from '../docx/tables/equations.ts';
import { theme } from '../drawingml/theme.ts';
import { readKeptParts } from '../package/keptParts.ts';
import type { PartLinks, TargetPackage } from '../package/TargetPackage.ts';
import { addInformation } from '../properties/information.ts';
import { nobody } from '../properties/nobody.ts';
import { spreadsheetNamespace } from '../xml/namespaces.ts';
import { isSet } from '../xml/scalars.ts';
import { XmlElement, xmlDeclaration } from '../xml/XmlElement.ts';
import { CommentIds } from './comments.ts';
import { completeStyles, dropEmptyLists } from './completeLists.ts';
import { ErrorValues } from './errorValues.ts';
import { sinkExtensions } from './extensions.ts';
import { nameFilters } from './filterNames.ts';
import { spreadCaches, spreadPivotCaches } from './furtherParts.ts';
import { readSheet, type SheetInput, type WrittenSheet } from './SheetWriter.ts';
import { writeSharedStrings } from './sharedStrings.ts';
import { persons } from './tables/persons.ts';
import { type PivotCache, pivotCacheRoot, slicerIdOf } from './tables/pivots.ts';
import { stylesTable } from './tables/styles.ts';
import { workbookTable } from './tables/workbook.ts';
import { joinWindows, settleWindows } from './windows.ts';

/**
 * Where the content of a table starts in the stream, and how many bytes it has.
 */
interface Span {
  start: number;
  length: number;
}

/** Writes the parts of a file from the main table of a spreadsheet's binary. */
export class WorkbookWriter implements SheetInput {
  readonly equation = equation;
  readonly equationAlignment = equationAlignment;
  readonly stream: FT_Stream2;
  /**
   * Moves to the theme and to each sheet while these are read. Code that decodes something of the
   * workbook itself has to set it back to `links` first.
   */
  part: PartLinks;
  standIns: readonly XmlElement[] = [];
  olderShapes: XmlElement[] = [];
  private readonly file: TargetPackage;
  private readonly mainPart = Types.workbook.filename;
  private readonly links: PartLinks;
  private readonly tables = new Map<number, Span>();
  private readonly pivotCaches = new Map<number, { readonly name: string; readonly slicerId: string | null }>();
  /** By the names of their parts. Only the whole workbook says whether they may name who refreshed them. */
  private readonly pivotRoots = new Map<string, XmlElement>();
  /**
   * Filled by `pivotCachePart` while sheets are read, and asked by `write` once they are done.
   */
  private readonly usedPivotCaches = new Set<number>();

  constructor(file: TargetPackage, stream: FT_Stream2) {
    this.file = file;
    this.stream = stream;
    this.links = file.linksOf(this.mainPart);
    this.part = this.links;
  }

  /**
   * Answers the id of the workbook's relationship to the cache, or undefined where its number is
   * already taken or it gives no root. The part is only offered here; `write` adds its content
   * later.
   */
  addPivotCache(cache: PivotCache): string | undefined {
    const { file, links } = this;
    if (this.pivotCaches.has(cache.number)) return undefined;
    const { filename, contentType, relationType } = Types.pivotTableCacheDefinition;
    const name = file.reserve(filename);
    const root = pivotCacheRoot(file.linksOf(name), cache);
    if (!root) return undefined;
    this.pivotRoots.set(name, root);
    file.offer(name, { contentType, relation: relationType });
    this.pivotCaches.set(cache.number, { name, slicerId: slicerIdOf(cache) });
    return links.relate(relationType, name);
  }

  /**
   * Asking for the part counts as using the cache, even if its number is unknown and the answer is
   * undefined.
   */
  pivotCachePart(number: number): string | undefined {
    this.usedPivotCaches.add(number);
    return this.pivotCaches.get(number)?.name;
  }

  /**
   * Hands the drawings out once. `readSheet` calls this after the sheet's other items are decoded,
   * and makes a drawing part of its own only for those still left; without the emptying they could
   * be written twice.
   */
  takeStandIns(): readonly XmlElement[] {
    const { standIns } = this;
    this.standIns = [];
    return standIns;
  }

  /** Reads the main table at the stream's place. */
  write(): void {
    const { stream, file, links } = this;
    items.read(stream, stream.GetLong(), (table, length) => this.tables.set(table, { start: stream.cur, length }));
    this.inTable(Table.PackageParts, (length) => readKeptParts(stream, length, file, this.mainPart));
    this.writeTheme();
    const styles = completeStyles(
      this.readTable(Table.Styles, stylesTable, 'styleSheet') ?? new XmlElement('styleSheet'),
    );
    stylesTable.sort(styles.children);
    // Counted once the list is complete, as the sheets get this number as a limit.
    const formats = styles.child('cellXfs')!.children.length;
    this.addPart(Types.workbookStyles, sinkExtensions(styles));
    const strings = this.writeStrings();
    // The theme has left `part` at its own relationships.
    this.part = links;
    const workbook = this.readTable(Table.Workbook, workbookTable, 'workbook') ?? new XmlElement('workbook');
    // The strict edition alone has it.
    workbook.child('workbookPr')?.remove('dateCompatibility');
    const settlePivotCaches = spreadPivotCaches(workbook);
    const tableSlicers = spreadCaches(links, workbook);
    const errors = new ErrorValues(workbook);
    const isNameless = isSet(workbook.child('workbookPr')?.get('filterPrivacy'));
    if (isNameless) workbook.child('fileSharing')?.remove('userName');
    // Roots have to be in the map by now: one that is added later would be offered but never
    // written.
    for (const [name, root] of this.pivotRoots) {
      if (isNameless) root.remove('refreshedBy');
      file.addXml(name, Types.pivotTableCacheDefinition.contentType, root);
    }
    // All sheets share one object, so that the ids of comments and the errors carry on from sheet
    // to sheet.
    const settings = {
      isNameless,
      windows: joinWindows(workbook),
      formats,
      strings,
      errors,
      commentIds: new CommentIds(),
      isSlicerOfTable: (cache: string) => tableSlicers.has(cache),
    };
    const sheets: WrittenSheet[] = [];
    this.inTable(Table.Worksheets, (length) =>
      items.read(stream, length, (_sheet, size) => {
        // Sheets count from 1, so one that tells no name starts out as Sheet1, Sheet2 and so on.
        sheets.push(readSheet(this, size, sheets.length + 1, file, settings));
      }),
    );
    // One flag for each sheet, true where it is visible: only hidden and very hidden ones have a
    // state.
    settleWindows(
      workbook,
      sheets.map(({ state }) => !state),
    );
    // Waits for the sheets, which are given the same errors.
    errors.finish(links);
    // Only now is it known which caches the sheets have asked for.
    settlePivotCaches((id) => ({
      isUsed: this.usedPivotCaches.has(id),
      slicerId: this.pivotCaches.get(id)?.slicerId ?? null,
    }));
    const people = this.readTable(Table.Persons, persons, 'tc:personList');
    // The entries and their other attributes stay; just the name and the user's id are replaced.
    for (const person of isNameless ? (people?.children ?? []) : [])
      for (const name of ['displayName', 'userId']) person.set(name, nobody);
    this.addPart(Types.persons, people);
    nameFilters(workbook, sheets);
    // Added before sorting, which brings it to its place among the workbook's elements.
    workbook.add(this.listSheets(sheets));
    workbookTable.sort(dropEmptyLists(workbook).children);
    file.addXml(this.mainPart, Types.workbook.contentType, sinkExtensions(workbook));
    file.linksOf('/').relate(Types.workbook.relationType, this.mainPart);
    addInformation(file, this, Table, (table) => this.tables.get(table), isNameless);
  }

  /**
   * Does nothing for a table that the binary lacks. The stream is left where reading ends, so a
   * call from within another table's reading would lose that place.
   */
  private inTable(type: number, read: (length: number) => void): void {
    const table = this.tables.get(type);
    if (!table) return;
    this.stream.Seek2(table.start);
    read(table.length);
  }

  /**
   * Undefined means that the table is missing; an empty one still gives an element.
   */
  private readTable(type: number, body: Body, name: string): XmlElement | undefined {
    let root: XmlElement | undefined;
    this.inTable(type, (length) => {
      root = new XmlElement(name);
      body.decode(this, length, root);
    });
    return root;
  }

  private addPart({ filename, contentType, relationType }: PartType, root: XmlElement | undefined): void {
    if (!root) return;
    const name = this.file.reserve(filename);
    this.file.addXml(name, contentType, root);
    this.links.relate(relationType, name);
  }

  private writeTheme(): void {
    const { stream } = this;
    this.inTable(Table.Other, (length) =>
      items.read(stream, length, (item, size) => {
        if (item !== c_oSer_OtherType.Theme) return;
        const { filename, contentType, relationType } = Types.themeSpreadsheet;
        const name = this.file.reserve(filename);
        // Relationships that decoding adds, such as those to pictures, have to belong to the theme
        // and not to the workbook.
        this.part = this.file.linksOf(name);
        const root = new XmlElement('a:theme');
        theme.decode(this, size, root);
        this.file.addXml(name, contentType, root);
        this.links.relate(relationType, name);
      }),
    );
  }

  /** Answers how many texts there are. */
  private writeStrings(): number {
    // Stays 0 where the table is missing, too.
    let count = 0;
    this.inTable(Table.SharedStrings, (length) => {
      const { filename, contentType, relationType } = Types.sharedStringTable;
      const memory = new CMemory(true);
      memory.Init(length + 4096);
      memory.WriteXmlString(`${xmlDeclaration}<sst xmlns="${spreadsheetNamespace}">`);
      count = writeSharedStrings(this, length, memory);
      memory.WriteXmlString('</sst>');
      // Without texts, there is neither a part nor a relationship to one.
      if (count === 0) return;
      this.file.add(filename, memory.GetData(), contentType);
      this.links.relate(relationType, filename);
    });
    return count;
  }

  /** The sheets in their order. Each has a name and a number that no other has. */
  private listSheets(sheets: readonly WrittenSheet[]): XmlElement {
    const ids = new Set<number>();
    const isTaken = (id: number): boolean => id === 0 || ids.has(id);
    // New ids start above the greatest one in use, so they cannot meet that of a later sheet. The
    // ids 3, 0, 3 become 3, 4, 5: the zero and the repeated 3 each take the next free number.
    let last = sheets.reduce((most, { id }) => Math.max(most, id), 0);
    const list = new XmlElement('sheets');
    for (const { name, id, state, part, type } of sheets) {
      let own = id;
      if (isTaken(own)) own = ++last;
      ids.add(own);
      const relation = this.links.relate(type.relationType, part);
      list.add(new XmlElement('sheet', { name, sheetId: own, state, 'r:id': relation }));
    }
    return list;
  }
}
