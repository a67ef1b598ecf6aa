import { editor } from '../base/globals.ts';
import { FileStream, type FT_Stream2 } from '../base/memory/FT_Stream2.ts';
import type { Keeping } from '../base/records/keptItems.ts';
import { CBinaryFileWriter } from '../shapes/binary/CBinaryFileWriter.ts';
import { CApp } from './CApp.ts';
import { CCore } from './CCore.ts';
import { CCustomProperties } from './CCustomProperties.ts';

/** The numbers of its tables differ from binary to binary, the records in them are the same. */
export type InformationTables = Readonly<Record<'Core' | 'App' | 'CustomProperties', number>>;

const names = ['Core', 'App', 'CustomProperties'] as const;
/** The name under which all programs keep it. */
const finalMark = '_MarkAsFinal';
/** A record's type and length. */
const headSize = 5;

/** What a document says about itself. */
export class DocumentInformation {
  readonly Core = new CCore();
  readonly App = new CApp();
  readonly CustomProperties = new CCustomProperties();

  /** Reads a table, at whose content the stream stands. Answers whether it is one of these. */
  read(tables: InformationTables, table: number, { data, size, cur }: FT_Stream2): boolean {
    const name = names.find((one) => tables[one] === table);
    if (!name) return false;
    const stream = new FileStream(data, size);
    stream.Seek2(cur - (name === 'CustomProperties' ? headSize : headSize - 1));
    this[name].fromStream({ stream });
    return true;
  }

  /**
   * Files list the titles of their sheets and slides, and their links. After a change these would go on telling what is gone:
   * programs that want such lists make them anew.
   */
  dropOldLists(): void {
    Object.assign(this.App, { HeadingPairs: [], TitlesOfParts: [], kept: undefined } satisfies Partial<CApp> & Keeping);
  }

  /** Somebody called the document final: what has changed since then isn't. */
  dropFinalMark(): void {
    const { Core, CustomProperties } = this;
    const others = CustomProperties.properties.filter(({ name }) => name !== finalMark);
    if (others.length === CustomProperties.properties.length) return;
    CustomProperties.properties = others;
    Core.contentStatus = null;
  }

  /** Gives the content of each table to whoever frames it. */
  write(tables: InformationTables, put: (table: number, content: Uint8Array) => void): void {
    for (const name of names) {
      const writer = new CBinaryFileWriter();
      this[name].toStream(writer, editor);
      put(tables[name], writer.GetData().slice(headSize));
    }
  }
}
