import { unzlibSync } from 'fflate';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import { CompoundFile } from '../compound/CompoundFile.ts';
import {
  type Drawing,
  DrawingRecord,
  type OfficeRecord,
  PictureStore,
  readDrawing,
  wideText,
} from '../escher/index.ts';
import type { EmbeddedObject } from '../package/embeddedPart.ts';
import { FoundPictures } from '../package/foreignFile.ts';
import { DamagedFileError } from '../package/SourcePackage.ts';
import { type PartLinks, TargetPackage } from '../package/TargetPackage.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { Rec } from './codes.ts';
import type { PresentationFile } from './PresentationFile.ts';
import { type Page, ShapeWriter } from './ShapeWriter.ts';
import { type ListedSlide, readList } from './slideHeads.ts';
import { TextWriter } from './TextWriter.ts';
import { laterRecords, readNumberings, type TextBlock } from './textBlocks.ts';
import type { TextStyles } from './textStyles.ts';

const jumps = [undefined, 'nextslide', 'previousslide', 'firstslide', 'lastslide', 'lastslideviewed', 'endshow'];
const Action = { jump: 3, link: 4 } as const;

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
  private readonly objects: ReadonlyMap<number, readonly [program: string, persistId: number]>;
  private readonly addresses: ReadonlyMap<number, readonly [address: string, place: string]>;

  constructor(file: PresentationFile, log: (line: string) => void) {
    this.file = file;
    this.found = new FoundPictures(log);
    this.target = new TargetPackage('/ppt', this.found.source, log);
    const { document } = file;
    const allDrawings = document.child(Rec.allDrawings)?.child(DrawingRecord.allDrawings);
    this.pictures = new PictureStore(allDrawings, file.pictures);
    const fonts = document.child(Rec.environment)?.child(Rec.fonts)?.all(Rec.font) ?? [];
    this.fonts = fonts.map(({ data }) => wideText(data.subarray(0, 64)));
    const numberings = new Map<string, TextBlock['numberings']>();
    const outline = laterRecords(document.child(Rec.list), '___PPT9').find(({ type }) => type === Rec.outlineNumbering);
    outline?.children.forEach((record, index, all) => {
      if (record.type !== Rec.outlineNumberingHead) return;
      const reader = record.reader();
      numberings.set(`${reader.u32()} ${reader.u32()}`, readNumberings(all[index + 1]));
    });
    const list = (instance: number): ListedSlide[] =>
      readList(document.child(Rec.slideList, instance), (id, kind) => numberings.get(`${id} ${kind}`) ?? []);
    this.slides = this.findSlides(list(0), log);
    this.masters = list(1);
    this.notes = list(2);
    this.objects = new Map(
      (document.child(Rec.objects)?.all(Rec.embeddedObject) ?? []).flatMap((record) => {
        const reader = record.child(Rec.objectAtom)?.reader().skip(8);
        const program = record.child(Rec.text, 2);
        return reader ? [[reader.u32(), [program ? wideText(program.data) : '', reader.skip(4).u32()]]] : [];
      }),
    );
    this.addresses = new Map(
      (document.child(Rec.objects)?.all(Rec.link) ?? []).map((record) => {
        const text = (instance: number): string => {
          const found = record.child(Rec.text, instance);
          return found ? wideText(found.data) : '';
        };
        return [record.child(Rec.linkAtom)?.reader().u32() ?? 0, [text(1), text(3)]];
      }),
    );
  }

  /** The slides of the list that are there; where there is no list, all that the file holds. */
  private findSlides(listed: readonly ListedSlide[], log: (line: string) => void): readonly ListedSlide[] {
    const { file } = this;
    const found = listed.filter(({ persistId }) => file.get(persistId)?.type === Rec.slide);
    if (found.length > 0) {
      if (found.length < listed.length) log(`${listed.length - found.length} slides are lost`);
      return found;
    }
    const others = file.all(Rec.slide).map((persistId) => ({ persistId, slideId: persistId, texts: [] }));
    if (others.length > 0) log('the list of slides is damaged: some of their texts are lost');
    else if (listed.length > 0 || file.document.isCutOff) throw new DamagedFileError('the file has lost its slides');
    return others;
  }

  drawingOf(page: OfficeRecord | undefined): Drawing {
    const record = page?.child(Rec.drawing)?.child(DrawingRecord.drawing);
    return record ? readDrawing(record) : emptyDrawing;
  }

  texts(styles: TextStyles, links: PartLinks): TextWriter {
    return new TextWriter(styles, this.fonts, (action) => this.link(action, links));
  }

  shapes(page: Page): ShapeWriter {
    return new ShapeWriter(page, this.pictures, this.found, (id) => this.objectOf(id));
  }

  /** The file of another program that a shape shows. */
  private objectOf(id: number): EmbeddedObject | undefined {
    const [program, persistId] = this.objects.get(id) ?? [];
    const record = persistId === undefined ? undefined : this.file.get(persistId);
    if (!program || record?.type !== Rec.objectData) return undefined;
    try {
      const bytes = record.instance === 1 ? unzlibSync(record.data.subarray(4)) : record.data;
      return CompoundFile.isCompound(bytes) ? { program, bytes } : undefined;
    } catch {
      // A damaged object leaves its picture behind.
      return undefined;
    }
  }

  /** The content of a page of any kind. */
  content(writer: ShapeWriter, background: XmlElement | undefined, more: readonly XmlElement[] = []): XmlElement {
    return xml('p:cSld', {}, background, writer.tree(more));
  }

  /** Where a click leads. */
  private link(action: OfficeRecord, links: PartLinks): XmlElement | undefined {
    const reader = action.child(Rec.actionAtom)?.reader().skip(4);
    if (!reader) return undefined;
    const address = this.addresses.get(reader.u32());
    const kind = reader.u8();
    const jump = jumps[reader.skip(1).u8()];
    if (kind === Action.jump && jump) {
      return xml('a:hlinkClick', { 'r:id': '', action: `ppaction://hlinkshowjump?jump=${jump}` });
    }
    if (kind !== Action.link || !address) return undefined;
    const [target, place] = address;
    const slide = /^(\d+),/.exec(place)?.[1];
    const index = slide ? this.slides.findIndex(({ slideId }) => slideId === Number(slide)) : -1;
    if (index >= 0) {
      const id = links.relate(Types.slide.relationType, slideName(index));
      return xml('a:hlinkClick', { 'r:id': id, action: 'ppaction://hlinksldjump' });
    }
    return target ? xml('a:hlinkClick', { 'r:id': links.link(place ? `${target}#${place}` : target) }) : undefined;
  }
}
