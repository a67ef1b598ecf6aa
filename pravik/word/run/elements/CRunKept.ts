import { para_Kept } from '../../../common/base/codes/paraItems.ts';
import type { CMemory } from '../../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../../common/base/memory/FT_Stream2.ts';
import { decodeXml } from '../../../common/xml/entities.ts';
import { ShownText } from './CRunPageNum.ts';

/** Where the element stood in its file: in a run, between runs, or between paragraphs. */
export const KeptPlace = { run: 0, paragraph: 1, block: 2 } as const;

/** The letters of an element, but for those that tell how others are read. */
const lettersOf = (source: string): string =>
  Array.from(source.replace(/<w:rt>.*?<\/w:rt>/gs, '').matchAll(/<w:t(?: [^>]*)?>([^<]*)/g), ([, letters]) =>
    decodeXml(letters!),
  ).join('');

/**
 * Content that nobody here models: a text with its reading above it, a text in another format. It is shown as its letters,
 * where it has any, and is deleted, copied and undone like one letter.
 */
export class CRunKept extends ShownText {
  constructor(
    /** The element of the file. */
    public Source = '',
    /** A number of `KeptPlace`. */
    public Place: number = KeptPlace.run,
  ) {
    super(lettersOf(Source));
  }

  get Type(): number {
    return para_Kept;
  }

  override Copy(): CRunKept {
    return new CRunKept(this.Source, this.Place);
  }

  override IsEqual(other: CRunKept): boolean {
    return this.Type === other.Type && this.Source === other.Source;
  }

  override Write_ToBinary(writer: CMemory): void {
    super.Write_ToBinary(writer);
    writer.WriteString2(this.Source);
    writer.WriteByte(this.Place);
  }

  override Read_FromBinary(reader: FT_Stream2): void {
    this.Source = reader.GetString2();
    this.Place = reader.GetByte();
    this.text = lettersOf(this.Source);
  }
}
