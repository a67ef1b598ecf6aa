/*
 * Gathers where pivot tables take their records from, and writes the tables with their caches. The
 * handlers append to the book's pivotSources while records are read, each later record completing
 * the newest source. PivotWriter then looks a table's cache up by its index in that list, reads
 * the cache's stream, and relates the new part to the workbook. Caches and connections pile up
 * across calls of add, so finish has to come after the last of them.
 */
import { type PartType, Types } from '#pravik/common/xml/package/partTypes.ts';
import type { PartLinks, TargetPackage } from '../package/TargetPackage.ts';
import { nameBesideCells } from '../xlsx/cells/references.ts';
import { addPivotCache, addPivotTable } from '../xlsx/newPivots.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { type Book, decodeAddress } from './Book.ts';
import { PivotCache } from './pivotCache.ts';
import type { PivotTable } from './pivotTables.ts';
import { nameOfArea } from './places.ts';
import type { Handlers } from './RecordStream.ts';

/** Cells by their place or by a name. */
interface SourceCells {
  readonly ref?: string;
  readonly name?: string;
  readonly sheet?: string;
  readonly file?: string;
}

/** What a pivot table sums up. */
export interface PivotSource {
  /** The name of the stream that holds the records. */
  readonly stream: string;
  kind: string | undefined;
  readonly cells: SourceCells[];
  /** How another program is asked for the records: its kind, and how many pieces each of the texts has that come next. */
  query?: { readonly program: number; readonly counts: readonly number[]; readonly texts: string[] };
}

const Kind = { cache: 0xd5, source: 0xe3, area: 0x51, name: 0x52, query: 0xdc, text: 0xcd } as const;
const kinds: Readonly<Record<number, string>> = { 1: 'worksheet', 2: 'external', 4: 'consolidation', 16: 'scenario' };

export const pivotSourceRecords: Handlers<Book> = {
  [Kind.cache]: ({ pivotSources }, body) => {
    // The stream's name is the number as four hexadecimal digits in capitals: 26 gives 001A.
    const stream = body.short().toString(16).toUpperCase().padStart(4, '0');
    pivotSources.push({ stream, kind: undefined, cells: [] });
  },
  [Kind.source]: ({ pivotSources }, body) => {
    const source = pivotSources.at(-1);
    // An unlisted number leaves the kind undefined, and readCache then gives no cache for this
    // source.
    if (source) source.kind = kinds[body.short()];
  },
  [Kind.area]: ({ pivotSources }, body) => {
    const source = pivotSources.at(-1);
    if (!source) return;
    // Both rows come before both columns, unlike the first and last corners that nameOfArea wants.
    const [top, bottom, left, right] = [body.short(), body.short(), body.byte(), body.byte()];
    const ref = nameOfArea({ first: { row: top, column: left }, last: { row: bottom, column: right } });
    const place = body.text();
    // Sheets of this file stand behind a letter of their own.
    const isOwn = place.charCodeAt(0) > 1 && place.charCodeAt(0) < 5;
    // A place such as dir\[a.xls]Sheet1 splits into the folder dir\, the file a.xls and the sheet
    // Sheet1. The brackets go, and folder and file are decoded as one address.
    const [, folder = '', file = '', sheet] = /^(.*)\[(.*)\](.*)$/s.exec(place) ?? [];
    source.cells.push(isOwn ? { ref, sheet: place.slice(1) } : { ref, sheet, file: decodeAddress(folder + file) });
  },
  [Kind.name]: ({ pivotSources }, body) => {
    pivotSources.at(-1)?.cells.push({ name: nameBesideCells(body.text()) });
  },
  [Kind.query]: ({ pivotSources }, body) => {
    const source = pivotSources.at(-1);
    // Only the first query of a source counts, since its texts are cut up by its own counts.
    if (!source || source.query) return;
    const program = body.short() & 7;
    body.skip(2);
    source.query = { program, counts: [body.short(), body.short(), body.short(), body.short()], texts: [] };
  },
  // Without a source or a query the optional chain stops before the text is even read.
  [Kind.text]: ({ pivotSources }, body) => void pivotSources.at(-1)?.query?.texts.push(body.text()),
};

const pathType = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships/externalLinkPath';

const connections: PartType = {
  filename: '/xl/connections.xml',
  contentType: 'application/vnd.openxmlformats-officedocument.spreadsheetml.connections+xml',
  relationType: 'http://schemas.openxmlformats.org/officeDocument/2006/relationships/connections',
};

/** The pivot tables of a book, each with the cache that it shares with others. */
export class PivotWriter {
  private readonly caches: XmlElement[] = [];
  /**
   * The part of each cache by its index. An undefined value means that the cache was tried and
   * could not be used, which is why cacheOf asks has and not get.
   */
  private readonly parts = new Map<number, string | undefined>();
  private readonly connections: XmlElement[] = [];

  constructor(
    private readonly book: Book,
    private readonly file: TargetPackage,
    private readonly workbook: PartLinks,
    private readonly read: (stream: string) => Uint8Array | undefined,
    private readonly log: (line: string) => void,
  ) {}

  add(tables: readonly PivotTable[], sheet: PartLinks): void {
    for (const table of tables) {
      const cache = this.cacheOf(table);
      // The number is the cache's index plus one, as cacheOf writes it in cacheId; the two must
      // stay alike, or the table loses its cache.
      if (cache) addPivotTable(this.file, sheet, cache, table.toXml(table.cache + 1));
      else this.log('a pivot table stays as its cells');
    }
  }

  /**
   * Makes the part for a cache on first request and returns the same one to later tables that
   * share it.
   */
  private cacheOf({ cache: index, fields }: PivotTable): string | undefined {
    if (this.parts.has(index)) return this.parts.get(index);
    const cache = this.readCache(index);
    const source = this.book.pivotSources[index];
    let part: string | undefined;
    // A table's fields refer to those of the cache by position, so differing counts rule the cache
    // out.
    if (cache && source && cache.fields.length === fields.length) {
      part = addPivotCache(this.file, (links) =>
        cache.toXml(this.sourceElement(source, links), this.hasCellsOf(source)),
      );
      const id = this.workbook.relate(Types.pivotTableCacheDefinition.relationType, part);
      this.caches.push(xml('pivotCache', { cacheId: index + 1, 'r:id': id }));
    }
    // Failures are noted too, so that a damaged stream is not read again for the next table.
    this.parts.set(index, part);
    return part;
  }

  /** Whether the book has the cells from which the records come. */
  private hasCellsOf({ kind, cells: [cells] }: PivotSource): boolean {
    // Only the first range is looked at, as sourceElement writes no more than that for a
    // worksheet.
    if (kind !== 'worksheet' || !cells || cells.file) return false;
    // Cells that name no sheet, such as a defined name, count as being in this book.
    return cells.sheet === undefined || this.book.sheets.some(({ name }) => name === cells.sheet);
  }

  private sourceElement({ kind, cells, query }: PivotSource, links: PartLinks): XmlElement {
    // The file is kept out of the attributes and becomes a relation instead; cells of this book
    // get no r:id.
    const places = (name: string): XmlElement[] =>
      cells.map(({ file, ...place }) => xml(name, { ...place, 'r:id': file && links.relate(pathType, file, true) }));
    const source = xml('cacheSource', { type: kind });
    if (kind === 'worksheet') source.children = places('worksheetSource').slice(0, 1);
    else if (kind === 'consolidation') {
      const ranges = places('rangeSet');
      source.add(xml('consolidation', { autoPage: 0 }, xml('rangeSets', { count: ranges.length }, ranges)));
    } else if (kind === 'external') source.set('connectionId', this.connect(query));
    return source;
  }

  /** Notes how the records were asked for, and gives the number of it. */
  private connect(
    { program, counts, texts }: NonNullable<PivotSource['query']> = { program: 1, counts: [], texts: [] },
  ): number {
    // The splices below use the list up, so they work on a copy and leave the source's texts
    // whole.
    const pieces = [...texts];
    // Each count takes that many pieces off the front. With counts 2, 0, 0, 1 and the texts A, B,
    // C, the command is AB and the connection C. The second and third texts are taken off but not
    // used.
    const [command = '', , , connection = ''] = counts.map((count) => pieces.splice(0, count).join(''));
    const id = this.connections.length + 1;
    this.connections.push(
      xml(
        'connection',
        { id, name: `Connection ${id}`, type: program || 1, refreshedVersion: 3 },
        xml('dbPr', { connection, command: command || undefined }),
      ),
    );
    return id;
  }

  /** Adds what all tables share. */
  finish(): XmlElement | undefined {
    // The part is added once, here, because it needs all connections; their ids already follow
    // their order in the list.
    if (this.connections.length > 0) this.workbook.add(connections, () => xml('connections', {}, this.connections));
    return this.caches.length > 0 ? xml('pivotCaches', {}, this.caches) : undefined;
  }

  private readCache(index: number): PivotCache | undefined {
    const source = this.book.pivotSources[index];
    // A worksheet or consolidation needs at least one place to point at, while the other kinds do
    // without cells.
    const isKnown = source?.kind && (source.cells.length > 0 || !/worksheet|consolidation/.test(source.kind));
    const bytes = isKnown ? this.read(source.stream) : undefined;
    try {
      const cache = bytes && new PivotCache(bytes);
      return cache?.isWhole ? cache : undefined;
    } catch (error) {
      // PivotCache throws a RangeError for damaged bytes, which costs only this cache; any other
      // error is passed on.
      if (!(error instanceof RangeError)) throw error;
      return undefined;
    }
  }
}
