import { Base64, encodeBase64 } from '../../../common/base/codecs/Base64.ts';
import { newGuid } from '../../../common/base/ids/newGuid.ts';
import { ExecuteNoHistory } from '../../../common/history/ExecuteNoHistory.ts';
import type { BinaryPPTYLoader } from '../../../common/shapes/binary/BinaryPPTYLoader.ts';
import { CBinaryFileWriter, nameBeside, PicturesBeside } from '../../../common/shapes/binary/CBinaryFileWriter.ts';
import { CBuilderImages } from '../../../common/shapes/binary/CBuilderImages.ts';
import { numbered } from '../../../common/shapes/binary/drawingNumbers.ts';
import type { CDocument } from '../../../word/document/CDocument.ts';
import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import { CSelectedElement } from '../../../word/transfer/CSelectedElement.ts';
// Frames with tables are known only with their records.
import '../../../common/shapes/binary/tableRecords.ts';
import { viewerPage } from '../../../common/base/viewerPage.ts';
import { keepMedia, mediaKinds } from '../../../common/images/uploadImages.ts';
import { paragraph as paragraphRecord } from '../../../common/shapes/binary/textRecords.ts';
import { packPayload, unpackPayload } from '../packedPayload.ts';
import { embedPictures } from '../pictures/embedPictures.ts';
import { DrawingCopyObject } from './DrawingCopyObject.ts';

// What was copied on slides, on its way to other pages: a head, then contents that are sections with a name each, then the
// pictures that they name, and the films and sounds.

/** Fractions travel as whole numbers. */
const fixedPoint = 100_000;

/** In millimetres. */
interface SlideSize {
  readonly Width?: number;
  readonly Height?: number;
}

/** A part of a content. Who does not know its name skips the records that it consists of. */
export interface PayloadSection {
  readonly name: string;
  /** Writes each record as a whole. */
  readonly records: readonly ((writer: CBinaryFileWriter) => void)[];
}

export interface SlidePayload {
  /** The pictures that come along. */
  readonly images: CBuilderImages[];
  /** Of the slides that the content was copied from. */
  readonly size: Required<SlideSize>;
  /** It was copied from the very document that it comes to. */
  readonly isOwn: boolean;
}

/** Open documents are told from each other by these. */
const names = new WeakMap<object, string>();

/** Reads one record of a section. */
export type RecordReader = (loader: BinaryPPTYLoader) => void;
export const skipRecord: RecordReader = ({ stream }) => {
  stream.Skip2(1);
  stream.SkipRecord();
};
export type SectionReaders = Readonly<Record<string, RecordReader | undefined>>;

/** In bytes: larger films stay behind, and there is their picture. */
const largestMedia = 32 * 2 ** 20;

/** Writes every picture once, however often it is shown, and films and sounds likewise. */
class PayloadWriter extends CBinaryFileWriter {
  readonly pictures = new Map<string, string>();
  readonly media = new Map<string, Uint8Array>();

  override onMedia(name: string): void {
    const bytes = this.media.has(name) ? undefined : viewerPage()?.getMediaFile?.(name, largestMedia);
    if (bytes) this.media.set(name, bytes);
  }

  override prepareRasterImageIdForWrite(id: string): string {
    if (!this.pictures.has(id)) this.pictures.set(id, super.prepareRasterImageIdForWrite(id));
    return id;
  }
}

/** Takes a film or a sound that came along into the document, and answers its name there. */
function takeMediaFile(name: string, file: Uint8Array<ArrayBuffer>): string | null {
  const [type] = Object.entries(mediaKinds).find(([, ending]) => name.toLowerCase().endsWith(`.${ending}`)) ?? [];
  return type ? keepMedia(file, type) : null;
}

export function writeSlidePayload(document: CDocument, contents: readonly (readonly PayloadSection[])[]): string {
  const writer = new PayloadWriter();
  if (!names.has(document)) names.set(document, newGuid());
  const {
    Width = 0,
    Height = 0,
    tableStyleGuids = {},
  } = document as SlideSize & {
    readonly tableStyleGuids?: Record<string, string>;
  };
  writer.tableStylesGuides = tableStyleGuids;
  writer.WriteString2(names.get(document)!);
  writer.WriteString2(document.Get_Theme().name ?? '');
  writer.WriteULong(Math.round(Width * fixedPoint));
  writer.WriteULong(Math.round(Height * fixedPoint));
  writer.WriteBool(true);
  writer.WriteULong(contents.length);
  const write = (): void => {
    for (const sections of contents) {
      writer.WriteULong(sections.length);
      for (const { name, records } of sections) {
        writer.WriteString2(name);
        writer.WriteULong(records.length);
        for (const record of records) record(writer);
      }
    }
  };
  ExecuteNoHistory(() => embedPictures(write), null, []);
  writer.WriteULong(writer.pictures.size);
  const beside = new PicturesBeside();
  for (const [id, address] of writer.pictures) {
    writer.WriteString2(id);
    writer.WriteString2(address.startsWith('data:') ? beside.nameOf(address) : address);
  }
  writer.WriteULong(writer.media.size);
  for (const [name, bytes] of writer.media) {
    writer.WriteString2(name);
    writer.WriteULong(bytes.length);
    writer.WriteBuffer(bytes);
  }
  const bytes = writer.GetData();
  return packPayload(bytes, beside.addresses) ?? encodeBase64(bytes, 0, bytes.length, true);
}

/** The bytes of a payload; null for what is none. */
function bytesOf(data: string): Uint8Array | null {
  const at = data.indexOf(';');
  const length = Number.parseInt(data.slice(0, at), 10);
  return at < 1 || !(length > 0) || length > data.length ? null : Base64.decode(data, false, length, at + 1);
}

/**
 * Reads the contents, each with readers of its own. Null for what is no such data, or ends too early.
 */
export function readSlidePayload(
  data: string,
  loader: BinaryPPTYLoader,
  readersOf: (content: number) => SectionReaders,
): SlidePayload | null {
  const { bytes, pictures } = unpackPayload(data) ?? { bytes: bytesOf(data), pictures: [] };
  if (!bytes) return null;
  const { length } = bytes;
  const { stream } = loader;
  stream.data = bytes;
  stream.size = length;
  stream.cur = stream.pos = 0;
  const source = stream.GetString2();
  const isOwn = loader.presentation !== null && names.get(loader.presentation) === source;
  stream.GetString2();
  const size = { Width: stream.GetULong() / fixedPoint, Height: stream.GetULong() / fixedPoint };
  if (!stream.GetBool()) return null;
  const read = (): boolean => {
    const contents = stream.GetULong();
    for (let content = 0; content < contents; content++) {
      if (stream.cur >= length) return false;
      const readers = readersOf(content);
      for (let sections = stream.GetULong(); sections > 0; sections--) {
        const reader = readers[stream.GetString2()];
        for (let records = stream.GetULong(); records > 0; records--) {
          if (stream.cur >= length) return false;
          (reader ?? skipRecord)(loader);
        }
      }
    }
    return stream.cur < length;
  };
  loader.Start_UseFullUrl();
  const isWhole = ExecuteNoHistory(read, null, []);
  const images = loader.End_UseFullUrl();
  if (!isWhole) return null;
  const addresses = new Map<string, string>();
  const beside = new Map(pictures.map((address, place) => [nameBeside(place), address]));
  for (let count = stream.GetULong(); count > 0 && stream.cur < length; count--) {
    const [id, address] = [stream.GetString2(), stream.GetString2()];
    addresses.set(id, beside.get(address) ?? address);
  }
  const files = new Map<string, Uint8Array<ArrayBuffer>>();
  for (let count = stream.cur < length ? stream.GetULong() : 0; count > 0 && stream.cur < length; count--)
    files.set(stream.GetString2(), stream.GetBuffer(stream.GetULong()));
  for (const media of loader.RebuildMedia) {
    const file = loader.presentation && files.get(media.media ?? '');
    media.media = (file && takeMediaFile(media.media!, file)) || '';
  }
  return {
    images: images.map((image) => new CBuilderImages(image.BlipFill, addresses.get(image.Url) ?? image.Url)),
    size,
    isOwn,
  };
}

// Text

export const textSection = (elements: readonly CSelectedElement[]): PayloadSection => ({
  name: 'DocContent',
  records: elements.flatMap(({ Element, SelectedAll }) =>
    Element.IsParagraph()
      ? [
          (writer: CBinaryFileWriter) =>
            writer.WriteRecord1(SelectedAll ? 1 : 0, Element as Paragraph, (value) =>
              paragraphRecord.write(writer, value),
            ),
        ]
      : [],
  ),
});

export const textReader =
  (into: CSelectedElement[], createParagraph: () => Paragraph): RecordReader =>
  (loader) => {
    const isWhole = loader.stream.GetUChar() === 1;
    into.push(new CSelectedElement(paragraphRecord.readInto(loader, createParagraph()), isWhole));
  };

// Drawings

const drawingRecord = 0;

export const drawingSection = (copied: readonly DrawingCopyObject[]): PayloadSection => ({
  name: 'Drawings',
  records: copied.map(({ Drawing, X, Y, ExtX, ExtY }, index) => (writer: CBinaryFileWriter) => {
    writer.WriteRecord1(drawingRecord, Drawing, (drawing) => {
      for (const length of [X, Y, ExtX, ExtY]) writer.WriteLong(Math.round(length * fixedPoint));
      writer.WriteSpTreeElem(drawing);
      // It speaks of all of them.
      if (!index) writer.WriteString3(drawing.animation?.timing ?? '');
    });
  }),
});

export const drawingReader =
  (into: DrawingCopyObject[]): RecordReader =>
  (loader) => {
    const { stream } = loader;
    stream.Skip2(1);
    const end = stream.GetULong() + stream.cur;
    const [x, y, extX, extY] = [0, 0, 0, 0].map(() => stream.GetLong() / fixedPoint) as [
      number,
      number,
      number,
      number,
    ];
    const drawing = stream.cur < end ? loader.ReadSpTreeElement() : null;
    const timing = into[0]?.Drawing.animation?.timing ?? stream.GetString2LE(end - stream.cur);
    for (const one of timing && drawing ? numbered([drawing]) : []) {
      const number = one.getFormatId();
      if (number) one.animation = { timing, number };
    }
    stream.Seek2(Math.min(end, stream.size));
    if (drawing) into.push(new DrawingCopyObject(drawing, x, y, extX, extY));
  };
