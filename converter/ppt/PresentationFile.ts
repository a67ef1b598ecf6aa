import { CompoundFile } from '../compound/CompoundFile.ts';
import { type OfficeRecord, readRecord, readRecords } from '../escher/index.ts';
import { DamagedFileError, EncryptedFileError, OldFileError } from '../package/SourcePackage.ts';
import { Rec } from './codes.ts';
import { readList } from './slideHeads.ts';

const encryptedToken = 0xf3d1c4df;
const encryptedEditSize = 32;
const ofBothEditions = 'PP97_DUALSTORAGE';

/** Newer editions write a record here, older ones the length of what follows. */
const isOfOlderEdition = (user: Uint8Array): boolean =>
  user.length >= 4 && new DataView(user.buffer, user.byteOffset).getUint32(0, true) === user.length - 4;

/** The records of a presentation. Each time it was saved, the changed ones were put behind the others. */
export class PresentationFile {
  readonly document: OfficeRecord;
  /** Where the pictures lie. */
  readonly pictures: Uint8Array | undefined;
  /** The streams beside that of the presentation. */
  readonly container: CompoundFile;
  private readonly stream: Uint8Array;
  private readonly places = new Map<number, number>();

  constructor(bytes: Uint8Array, log: (line: string) => void) {
    const file = new CompoundFile(bytes, log);
    // Some files are of two editions at once.
    const folder = file.find(ofBothEditions) ? [ofBothEditions] : [];
    const stream = file.read(...folder, 'PowerPoint Document');
    const user = file.read(...folder, 'Current User');
    if (file.find('EncryptedPackage')) throw new EncryptedFileError('the file is encrypted');
    if ((!stream && file.find('PP40')) || (user && isOfOlderEdition(user)))
      throw new OldFileError('the presentation is of an edition before 97');
    if (!stream) throw new DamagedFileError('the file holds no presentation');
    this.container = file;
    this.stream = stream;
    this.pictures = file.read(...folder, 'Pictures');
    const userReader = user && readRecord(user)?.reader().skip(4);
    if (userReader?.u32() === encryptedToken) throw new EncryptedFileError('the presentation is encrypted');
    const lastEdit = userReader?.u32() ?? 0;
    const documentId = this.readEdits(lastEdit) ?? this.readEdits(this.findLastEdit());
    // Where the chain of edits is broken, their directories still lie in the stream, the latest last.
    for (const record of readRecords(stream).reverse()) this.readDirectory(record);
    const found = documentId === undefined ? undefined : this.get(documentId);
    const document =
      found?.type === Rec.document ? found : readRecords(stream).findLast(({ type }) => type === Rec.document);
    if (!document) throw new DamagedFileError('the presentation has no document');
    this.document = document;
    if (documentId === undefined) this.findListed();
  }

  /** The record with a number that stays the same from save to save. */
  get(id: number): OfficeRecord | undefined {
    const place = this.places.get(id);
    return place === undefined ? undefined : readRecord(this.stream, place);
  }

  /** The numbers of all records of a kind. */
  all(type: number): number[] {
    return [...this.places.keys()].filter((id) => this.get(id)?.type === type).sort((one, other) => one - other);
  }

  private findLastEdit(): number {
    let at = 0;
    let last = 0;
    for (const { type, data } of readRecords(this.stream)) {
      if (type === Rec.userEdit) last = at;
      at += data.length + 8;
    }
    return last;
  }

  /** Notes the places of all records, the latest first; gives the number of the document. */
  private readEdits(last: number): number | undefined {
    const seen = new Set<number>();
    let documentId: number | undefined;
    let place = last;
    while (!seen.has(place)) {
      seen.add(place);
      const edit = readRecord(this.stream, place);
      if (edit?.type !== Rec.userEdit) break;
      const reader = edit.reader().skip(8);
      place = reader.u32();
      const directory = reader.u32();
      documentId ??= reader.u32();
      if (edit.data.length >= encryptedEditSize && reader.skip(8).u32() > 0) {
        throw new EncryptedFileError('the presentation is encrypted');
      }
      this.readDirectory(readRecord(this.stream, directory));
      if (place === 0) break;
    }
    return documentId;
  }

  /**
   * A file that was cut off has lost its directories, or a part of them. Programs write the masters, those of notes and
   * handouts, the slides and the notes behind the document, each in the order of its list.
   */
  private findListed(): void {
    const idsOf = (instance: number): number[] =>
      readList(this.document.child(Rec.slideList, instance)).map(({ persistId }) => persistId);
    const [slides, masters, notes] = [idsOf(0), idsOf(1), idsOf(2)];
    const notesMaster = this.document.child(Rec.documentAtom)?.reader().skip(24).u32();
    if (notesMaster) notes.unshift(notesMaster);
    let at = 0;
    for (const { type, data } of readRecords(this.stream)) {
      const isPage = type === Rec.slide || type === Rec.mainMaster;
      const id = isPage ? (masters.shift() ?? slides.shift()) : type === Rec.notes ? notes.shift() : undefined;
      if (id !== undefined && !this.places.has(id)) this.places.set(id, at);
      at += data.length + 8;
    }
  }

  private readDirectory(directory: OfficeRecord | undefined): void {
    if (directory?.type !== Rec.persistDirectory) return;
    const reader = directory.reader();
    while (reader.left >= 4) {
      const head = reader.u32();
      const first = head & 0xfffff;
      for (let i = 0; i < head >>> 20 && reader.left >= 4; i++) {
        const place = reader.u32();
        if (!this.places.has(first + i)) this.places.set(first + i, place);
      }
    }
  }
}
