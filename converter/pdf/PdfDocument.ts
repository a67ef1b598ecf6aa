import { crc32 } from '#pravik/common/base/zip/crc32.ts';
import type { BlendMode, Picture } from '../drawing/Surface.ts';
import type { FontFace } from '../fonts/FontFace.ts';
import type { FontLibrary } from '../fonts/FontLibrary.ts';
import { Subsetter } from '../fonts/Subsetter.ts';
import { ByteSink } from './ByteSink.ts';
import { type Widget, writeFields } from './fields.ts';
import { buildOutline, type OutlineEntry } from './outline.ts';
import type { PdfContent } from './PdfContent.ts';
import { PdfFile, pdfText, type Reference } from './PdfFile.ts';
import { PdfFont } from './PdfFont.ts';
import { xmpPacket } from './xmp.ts';

export interface DocumentProperties {
  title?: string;
  creator?: string;
  subject?: string;
  keywords?: string;
}

/** Makes a picture of a file's bytes. */
export type PictureLoader = (document: PdfDocument, bytes: Uint8Array) => Picture | undefined;

interface Resource {
  name: string;
  reference: Reference;
}

const producer = 'Pravik';
const latin1 = new TextDecoder('latin1');

/** A date as PDF writes it, in universal time. */
const pdfDate = (date: Date): string => `(D:${date.toISOString().replace(/[-:T]|\..*/g, '')}Z)`;

/** The PDF that is being made: its pages, and the objects that they share. */
export class PdfDocument {
  readonly file = new PdfFile();
  private readonly root = this.file.reserve();
  private readonly pageTree = this.file.reserve();
  private readonly pages: Reference[] = [];
  private readonly embedded = new Map<FontFace, PdfFont>();
  private readonly alphas = new Map<number, Resource>();
  private readonly sharedObjects = new Map<string, Reference>();
  private readonly stencils = new Map<string, Resource>();
  /** Where contents write something for a moment. */
  readonly scratch = new ByteSink();
  /** Those of former pages have grown to the size that the next ones need. */
  private readonly sinks: ByteSink[] = [];

  constructor(
    readonly fonts: FontLibrary,
    private readonly load: PictureLoader = () => undefined,
  ) {}

  /** A picture that another one holds. */
  loadPicture(bytes: Uint8Array): Picture | undefined {
    return this.load(this, bytes);
  }

  font(face: FontFace): PdfFont {
    let font = this.embedded.get(face);
    if (!font) {
      font = new PdfFont(this.file, face, this.embedded.size + 1);
      this.embedded.set(face, font);
    }
    return font;
  }

  /** A name for an object that no other object has. */
  private named(prefix: string, reference: Reference): Resource {
    return { name: `${prefix}${Number.parseInt(reference, 10)}`, reference };
  }

  /** The state that sets an alpha for all that is drawn. */
  graphicsState(alpha: number): Resource {
    const value = Math.round(Math.min(1, Math.max(0, alpha)) * 1000) / 1000;
    let state = this.alphas.get(value);
    if (!state) {
      state = this.named('G', this.file.object(`<</Type/ExtGState/ca ${value}/CA ${value}>>`));
      this.alphas.set(value, state);
    }
    return state;
  }

  blendMode(mode: BlendMode): Resource {
    const reference = this.shared(`<</Type/ExtGState/BM/${mode}>>`);
    return this.named('G', reference);
  }

  /** The state under which the shades of grey of a drawing are alphas. */
  softMask(content: PdfContent): Resource {
    const { reference } = this.form(content, true, '/CS/DeviceGray');
    return this.named('G', this.file.object(`<</Type/ExtGState/SMask<</Type/Mask/S/Luminosity/G ${reference}>>>>`));
  }

  /** What the colours of photos mean: cameras of a kind say the same in each. */
  colorProfile(profile: Uint8Array, entries: string): Reference {
    const key = `${entries} ${profile.length} ${crc32(profile)}`;
    const known = this.sharedObjects.get(key);
    if (known) return known;
    const reference = this.file.stream(entries, profile);
    this.sharedObjects.set(key, reference);
    return reference;
  }

  /** An object of this content, which is written once. */
  shared(dictionary: string): Reference {
    let reference = this.sharedObjects.get(dictionary);
    if (!reference) {
      reference = this.file.object(dictionary);
      this.sharedObjects.set(dictionary, reference);
    }
    return reference;
  }

  patternStream(entries: string, content: Uint8Array): Reference {
    const key = entries + latin1.decode(content);
    let reference = this.sharedObjects.get(key);
    if (!reference) {
      reference = this.file.stream(entries, content);
      this.sharedObjects.set(key, reference);
    }
    return reference;
  }

  /** A square through whose pixels of value 0 a colour is painted. */
  stencil(mask: Uint8Array, side: number): Resource {
    const key = latin1.decode(mask);
    let stencil = this.stencils.get(key);
    if (!stencil) {
      const row = Math.ceil(side / 8);
      const bits = new Uint8Array(row * side);
      mask.forEach((value, at) => {
        const x = at % side;
        if (value) bits[Math.floor(at / side) * row + (x >> 3)]! |= 128 >> (x & 7);
      });
      const entries = `/Type/XObject/Subtype/Image/Width ${side}/Height ${side}/ImageMask true/BitsPerComponent 1`;
      stencil = this.named('X', this.file.stream(entries, bits));
      this.stencils.set(key, stencil);
    }
    return stencil;
  }

  /** A drawing that others draw. With a scale it fills a unit square. */
  form(content: PdfContent, isGroup: boolean, groupEntries = '', isUnitSquare = false): Resource {
    const bytes = content.finish();
    const { width, height } = content;
    const matrix = isUnitSquare ? `/Matrix[${(1 / width).toPrecision(8)} 0 0 ${(1 / height).toPrecision(8)} 0 0]` : '';
    const group = isGroup ? `/Group<</S/Transparency${groupEntries}>>` : '';
    const entries =
      `/Type/XObject/Subtype/Form/BBox[0 0 ${width.toFixed(3)} ${height.toFixed(3)}]${matrix}${group}` +
      `/Resources${content.resourceDictionary}`;
    return this.named('X', this.file.stream(entries, bytes));
  }

  /** What stands within a box of a page, as that shows it. */
  cutOut(content: PdfContent, box: string): Reference {
    const bytes = content.finish();
    return this.file.stream(`/Type/XObject/Subtype/Form/BBox[${box}]/Resources${content.resourceDictionary}`, bytes);
  }

  takeSink(): ByteSink {
    return this.sinks.pop() ?? new ByteSink();
  }

  giveSink(sink: ByteSink): void {
    sink.clear();
    this.sinks.push(sink);
  }

  // Pages

  /** The page of a number from 0, also before it is drawn. */
  pageReference(index: number): Reference {
    while (this.pages.length <= index) this.pages.push(this.file.reserve());
    return this.pages[index]!;
  }

  addPage(index: number, content: PdfContent, annotations: readonly string[]): void {
    const stream = this.file.stream('', content.finish());
    content.free();
    const links = annotations.length > 0 ? `/Annots[${annotations.join(' ')}]` : '';
    this.file.object(
      `<</Type/Page/Parent ${this.pageTree}/MediaBox[0 0 ${content.width.toFixed(3)} ${content.height.toFixed(3)}]` +
        `/Resources${content.resourceDictionary}/Contents ${stream}${links}>>`,
      this.pageReference(index),
    );
  }

  /** Writes what belongs to the whole and gives the file. `log` takes a line about what could not be done well. */
  async finish(
    pageCount: number,
    properties: DocumentProperties,
    outline: readonly OutlineEntry[],
    widgets: readonly Widget[],
    log: (line: string) => void,
  ): Promise<Uint8Array<ArrayBuffer>> {
    const { file } = this;
    if (this.embedded.size > 0) {
      const subsetter = await Subsetter.create();
      for (const font of this.embedded.values()) {
        if (!font.finish(subsetter))
          log(`the font ${font.face.postScriptName} could not be cut down and is embedded whole`);
      }
    }
    const kids = this.pages.slice(0, pageCount);
    file.object(`<</Type/Pages/Kids[${kids.join(' ')}]/Count ${kids.length}>>`, this.pageTree);

    const date = new Date();
    const { title, creator, subject, keywords } = properties;
    const texts = { Title: title, Author: creator, Subject: subject, Keywords: keywords, Producer: producer };
    const entries = Object.entries(texts).flatMap(([key, text]) => (text ? [`/${key}${pdfText(text)}`] : []));
    const info = file.object(`<<${entries.join('')}/CreationDate${pdfDate(date)}/ModDate${pdfDate(date)}>>`);
    const metadata = file.rawStream('/Type/Metadata/Subtype/XML', xmpPacket(properties, producer, date));
    const headings = buildOutline(file, outline);
    const fields = writeFields(file, widgets);
    file.object(
      `<</Type/Catalog/Pages ${this.pageTree}/Metadata ${metadata}${fields}` +
        `${headings ? `/Outlines ${headings}/PageMode/UseOutlines` : ''}${title ? '/ViewerPreferences<</DisplayDocTitle true>>' : ''}>>`,
      this.root,
    );
    const id = Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => byte.toString(16).padStart(2, '0'));
    return file.finish(this.root, info, id.join(''));
  }
}
