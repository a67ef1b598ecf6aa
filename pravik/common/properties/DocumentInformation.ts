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
/** What programs count in a document when they save it. */
const countNames = [
  ...['Pages', 'Paragraphs', 'Lines', 'Words', 'Characters', 'CharactersWithSpaces'],
  ...['Slides', 'Notes', 'HiddenSlides', 'MMClips'],
] as const satisfies readonly (keyof CApp)[];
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
   * Files list the titles of their sheets and slides, and their links, and count their pages and words. After a change these
   * would go on telling what was there before: programs that want such facts make them anew.
   */
  dropOldFacts(): void {
    const lists = { HeadingPairs: [], TitlesOfParts: [], kept: undefined } satisfies Partial<CApp> & Keeping;
    Object.assign(this.App, lists, Object.fromEntries(countNames.map((name) => [name, undefined])));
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
