import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { PartLinks, TargetPackage } from '../package/TargetPackage.ts';
import { addPivotCache, addPivotTable } from '../xlsx/newPivots.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { type Book, decodeAddress } from './Book.ts';
import { PivotCache } from './pivotCache.ts';
import type { PivotTable } from './pivotTables.ts';
import { nameOfArea } from './places.ts';
import type { Handlers } from './RecordStream.ts';

/** What a pivot table sums up: cells, by their place or by a name; nothing for what lies elsewhere than in cells. */
export interface PivotSource {
  /** The name of the stream that holds the records. */
  readonly stream: string;
  isOfCells: boolean;
  cells?: { readonly ref?: string; readonly name?: string; readonly sheet?: string; readonly file?: string };
}

const Kind = { cache: 0xd5, source: 0xe3, area: 0x51, name: 0x52 } as const;
const cellsAsSource = 1;

export const pivotSourceRecords: Handlers<Book> = {
  [Kind.cache]: ({ pivotSources }, body) => {
    const stream = body.short().toString(16).toUpperCase().padStart(4, '0');
    pivotSources.push({ stream, isOfCells: false });
  },
  [Kind.source]: ({ pivotSources }, body) => {
    const source = pivotSources.at(-1);
    if (source) source.isOfCells = body.short() === cellsAsSource;
  },
  [Kind.area]: ({ pivotSources }, body) => {
    const source = pivotSources.at(-1);
    if (!source || source.cells) return;
    const [top, bottom, left, right] = [body.short(), body.short(), body.byte(), body.byte()];
    const ref = nameOfArea({ first: { row: top, column: left }, last: { row: bottom, column: right } });
    const place = body.text();
    // Sheets of this file stand behind a letter of their own.
    const isOwn = place.charCodeAt(0) > 1 && place.charCodeAt(0) < 5;
    const [, folder = '', file = '', sheet] = /^(.*)\[(.*)\](.*)$/s.exec(place) ?? [];
    source.cells = isOwn ? { ref, sheet: place.slice(1) } : { ref, sheet, file: decodeAddress(folder + file) };
  },
  [Kind.name]: ({ pivotSources }, body) => {
    const source = pivotSources.at(-1);
    if (source && !source.cells) source.cells = { name: body.text() };
  },
};

const pathType = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships/externalLinkPath';

/** The pivot tables of a book, each with the cache that it shares with others. */
export class PivotWriter {
  readonly caches: XmlElement[] = [];
  private readonly parts = new Map<number, string | undefined>();

  constructor(
    private readonly sources: readonly PivotSource[],
    private readonly file: TargetPackage,
    private readonly workbook: PartLinks,
    private readonly read: (stream: string) => Uint8Array | undefined,
    private readonly log: (line: string) => void,
  ) {}

  add(tables: readonly PivotTable[], sheet: PartLinks): void {
    for (const table of tables) {
      const cache = this.cacheOf(table);
      if (cache) addPivotTable(this.file, sheet, cache, table.toXml(table.cache + 1));
      else this.log('a pivot table stays as its cells');
    }
  }

  private cacheOf({ cache: index, fields }: PivotTable): string | undefined {
    if (this.parts.has(index)) return this.parts.get(index);
    const cache = this.readCache(index);
    const cells = this.sources[index]?.cells;
    let part: string | undefined;
    if (cache && cells && cache.fields.length === fields.length) {
      const { ref, name, sheet, file } = cells;
      const source = xml('worksheetSource', { ref, name, sheet });
      const { definition, records } = cache.toXml(source);
      part = addPivotCache(this.file, records, (links) => {
        if (file) source.set('r:id', links.relate(pathType, file, true));
        return definition;
      });
      const id = this.workbook.relate(Types.pivotTableCacheDefinition.relationType, part);
      this.caches.push(xml('pivotCache', { cacheId: index + 1, 'r:id': id }));
    }
    this.parts.set(index, part);
    return part;
  }

  private readCache(index: number): PivotCache | undefined {
    const source = this.sources[index];
    const bytes = source?.isOfCells ? this.read(source.stream) : undefined;
    try {
      const cache = bytes && new PivotCache(bytes);
      return cache?.isWhole ? cache : undefined;
    } catch (error) {
      if (!(error instanceof RangeError)) throw error;
      return undefined;
    }
  }
}
