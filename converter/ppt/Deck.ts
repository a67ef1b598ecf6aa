/*
 * Gathers once what all pages of a binary presentation need, and hands it out while slides,
 * masters and notes are written. The constructor reads fonts, bullet pictures, outline numberings,
 * page lists and embedded objects from the document record into lookups. Later, each page asks for
 * its drawing and for text and shape writers, which are bound to these lookups and to the page's
 * own links. Damage is logged and worked around where something can still be shown; only a file
 * that should have slides but has none left is refused.
 */
import { streamOf } from '../compound/embeddedFile.ts';
import { readObjectLink } from '../escher/hyperlinks.ts';
import {
  type Drawing,
  DrawingRecord,
  type OfficeRecord,
  PictureStore,
  pictureOf,
  readDrawing,
  readRecord,
  wideText,
} from '../escher/index.ts';
import type { EmbeddedObject } from '../package/embeddedPart.ts';
import { FoundPictures } from '../package/foreignFile.ts';
import { DamagedFileError } from '../package/SourcePackage.ts';
import { type PartLinks, TargetPackage } from '../package/TargetPackage.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { Actions } from './actions.ts';
import { Rec } from './codes.ts';
import { hasHole } from './holes.ts';
import { addressOf, DeckMedia } from './media.ts';
import type { PresentationFile } from './PresentationFile.ts';
import { type Page, ShapeWriter } from './ShapeWriter.ts';
import { type ListedSlide, readList } from './slideHeads.ts';
import { storedFile } from './storage.ts';
import { TextWriter } from './TextWriter.ts';
import { laterRecords, readNumberings, type TextBlock } from './textBlocks.ts';
import { textIn } from './textIn.ts';
import type { TextStyles } from './textStyles.ts';

/**
 * Counts from 0, while the part names count from 1.
 */
export const slideName = (index: number): string => `/ppt/slides/slide${index + 1}.xml`;

const emptyDrawing: Drawing = { shapes: [], background: undefined, connections: new Map() };

/** What all pages of a presentation share while it is written. */
export class Deck {
  readonly file: PresentationFile;
  readonly target: TargetPackage;
  readonly fonts: readonly string[];
  readonly slides: readonly ListedSlide[];
  readonly masters: readonly ListedSlide[];
  readonly notes: readonly ListedSlide[];
  private readonly found: FoundPictures;
  private readonly pictures: PictureStore;
  /**
   * By the number a shape uses for its object; the persist id leads to the stored file.
   */
  private readonly objects: ReadonlyMap<number, readonly [program: string, persistId: number]>;
  readonly media: DeckMedia;
  private readonly bulletPictures: ReadonlyMap<number, Uint8Array>;
  private readonly actions: Actions;

  constructor(file: PresentationFile, log: (line: string) => void) {
    this.file = file;
    // Must exist before the target package, which takes its source.
    this.found = new FoundPictures(log);
    this.target = new TargetPackage('/ppt', this.found.source, log);
    const { document } = file;
    const allDrawings = document.child(Rec.allDrawings)?.child(DrawingRecord.allDrawings);
    this.pictures = new PictureStore(allDrawings, file.pictures);
    const fonts = document.child(Rec.environment)?.child(Rec.fonts)?.all(Rec.font) ?? [];
    // The name takes up the first 64 bytes at most; the rest of the record is no part of it. Texts
    // name a font by its index in this list, so entries must not be dropped or reordered.
    this.fonts = fonts.map(({ data }) => wideText(data.subarray(0, 64)));
    const numberings = new Map<string, TextBlock['numberings']>();
    const later = laterRecords(document.child(Rec.list), '___PPT9');
    const bullets = later.find(({ type }) => type === Rec.bulletPictures)?.all(Rec.bulletPicture) ?? [];
    // Keyed by the instance of the record and not by its position, so an unreadable picture leaves
    // a gap without shifting the others.
    this.bulletPictures = new Map(
      bullets.flatMap((record) => {
        const picture = readRecord(record.data, 2);
        const bytes = picture && pictureOf(picture);
        return bytes ? [[record.instance, bytes]] : [];
      }),
    );
    const outline = later.find(({ type }) => type === Rec.outlineNumbering);
    outline?.children.forEach((record, index, all) => {
      // A head record tells which slide and which kind of text it is for; the record right after
      // it holds the numberings.
      if (record.type !== Rec.outlineNumberingHead) return;
      const reader = record.reader();
      // The two numbers are read from left to right and form the same key, "id kind", that the
      // page lists look up below.
      numberings.set(`${reader.u32()} ${reader.u32()}`, readNumberings(all[index + 1]));
    });
    // Instance 0 lists the slides, 1 the masters and 2 the notes. This may run only after the
    // numberings are filled, or the texts would get empty ones.
    const list = (instance: number): ListedSlide[] =>
      readList(document.child(Rec.slideList, instance), (id, kind) => numberings.get(`${id} ${kind}`) ?? []);
    this.slides = this.findSlides(list(0), log);
    this.masters = list(1);
    this.notes = list(2);
    // Holes are only reported here; the pages are still converted.
    const isDamaged = (pages: readonly ListedSlide[]): boolean =>
      pages.some(({ persistId }) => hasHole(file.get(persistId)));
    if (hasHole(document)) log('the presentation is damaged');
    if (isDamaged(this.slides)) log('a slide is damaged');
    if (isDamaged(this.masters)) log('a slide master is damaged');
    if (isDamaged(this.notes)) log('a part of the text is lost');
    this.objects = new Map(
      [Rec.embeddedObject, Rec.linkedObject]
        .flatMap((kind) => document.child(Rec.objects)?.all(kind) ?? [])
        .flatMap((record) => {
          const reader = record.child(Rec.objectAtom)?.reader().skip(8);
          // The order of reading matters: the object's number at byte 8 first, then the persist id
          // at byte 16.
          return reader ? [[reader.u32(), [textIn(record, 2), reader.skip(4).u32()]]] : [];
        }),
    );
    this.media = new DeckMedia(document, this.found, this.target);
    // Turns the id of a slide into its part name by its place among the slides kept, so a link to
    // a lost slide gives undefined.
    this.actions = new Actions(document, this.media, (id) => {
      const index = this.slides.findIndex(({ slideId }) => slideId === id);
      return index < 0 ? undefined : slideName(index);
    });
  }

  /** The slides of the list that are there; where there is no list, all that the file holds. */
  private findSlides(listed: readonly ListedSlide[], log: (line: string) => void): readonly ListedSlide[] {
    const { file } = this;
    // An entry counts only if its persist id leads to a slide record; others are lost and only
    // their number is logged.
    const found = listed.filter(({ persistId }) => file.get(persistId)?.type === Rec.slide);
    if (found.length > 0) {
      const lost = listed.length - found.length;
      if (lost > 0) log(lost === 1 ? 'a slide is lost' : `${lost} slides are lost`);
      return found;
    }
    // Without one usable entry, all slide records of the file stand in, with the persist id as
    // slide id and no texts. If there are none either, an empty list is fine only when no slide
    // was listed and the document is not cut off.
    const others = file.all(Rec.slide).map((persistId) => ({ persistId, slideId: persistId, texts: [] }));
    if (others.length > 0) log('the list of slides is damaged: some of their texts are lost');
    else if (listed.length > 0 || file.document.isCutOff) throw new DamagedFileError('the file has lost its slides');
    return others;
  }

  drawingOf(page: OfficeRecord | undefined): Drawing {
    // A page without a drawing, or no page at all, gives the shared empty drawing, so callers need
    // no check of their own.
    const record = page?.child(Rec.drawing)?.child(DrawingRecord.drawing);
    return record ? readDrawing(record) : emptyDrawing;
  }

  /**
   * The links must be those of the part being written, since pictures and actions become relations
   * of that part.
   */
  texts(styles: TextStyles, links: PartLinks): TextWriter {
    const bulletPicture = (place: number): readonly [string, string] | undefined => {
      const bytes = this.bulletPictures.get(place);
      // A bullet picture enters the package only when some text uses it.
      const name = bytes && this.found.add(bytes);
      return name === undefined ? undefined : links.picture(name);
    };
    return new TextWriter(styles, this.fonts, (action) => this.actions.link(action, links), bulletPicture);
  }

  shapes(page: Page): ShapeWriter {
    return new ShapeWriter(page, this.pictures, this.found, this.media, (id) => this.objectOf(id));
  }

  /** The file of another program that a shape shows. */
  private objectOf(id: number): EmbeddedObject | undefined {
    // An unknown number gives an empty list, so both names are undefined and the shape gets no
    // object.
    const [program, persistId] = this.objects.get(id) ?? [];
    const bytes = persistId === undefined ? undefined : storedFile(this.file, persistId);
    if (!program || !bytes) return undefined;
    // Without an Ole stream an empty array is read instead; the link is added to the result only
    // if one was found.
    const link = readObjectLink(streamOf(bytes, '\x01Ole') ?? new Uint8Array(0));
    return { program, bytes, ...(link && { link: { ...link, address: addressOf(link.address) } }) };
  }

  /** The content of a page of any kind. */
  content(writer: ShapeWriter, background: XmlElement | undefined, more: readonly XmlElement[] = []): XmlElement {
    return xml('p:cSld', {}, background, writer.tree(more));
  }
}
