/*
 * Gathers the words and bytes of a picture's group and turns them into a picture when that group
 * ends. `start` opens it, `onWord`, `describe` and whoever fills `data` add to it, and the
 * callback at the end closes it and either fills the shape or adds a drawing to the text.
 */
import type { FoundPictures } from '../package/foreignFile.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { EmbeddedData } from './EmbeddedData.ts';
import { bitmapFile, pictureInLine, screenBitmapFile } from './pictures.ts';
import type { Shape } from './shapes.ts';
import type { State } from './state.ts';
import type { TextFlow } from './TextFlow.ts';

/** The reader of the groups that pictures stand in. */
interface Groups {
  state: State;
  readonly flow: TextFlow;
  readonly pictures: FoundPictures;
  startDestination(name: string, end: () => void): void;
  addElement(element: XmlElement): void;
  nextDrawing(): number;
}

interface Picture {
  description?: string | undefined;
  link?: string | undefined;
  data: EmbeddedData;
  look: Record<string, number>;
}

/** Reads pictures, which stand in the text or fill a shape. */
export class PictureReader {
  private open: Picture | null = null;

  constructor(private readonly groups: Groups) {}

  get data(): EmbeddedData | null {
    return this.open?.data ?? null;
  }

  /** @param shape the one that it fills */
  start(shape: Shape | undefined): void {
    const { groups } = this;
    const picture: Picture = { data: new EmbeddedData(), look: {} };
    this.open = picture;
    groups.startDestination('pict', () => {
      this.open = null;
      groups.state = { ...groups.state, destination: 'body' };
      this.end(picture, shape);
    });
  }

  /**
   * Both values are replaced together, so an undefined one wipes what was set before. With no
   * picture open, they are dropped.
   */
  describe(description: string | undefined, link: string | undefined): void {
    if (this.open) Object.assign(this.open, { description, link });
  }

  /**
   * Within `pict` each word counts as handled, known or not; a repeated one keeps its last value.
   */
  onWord(name: string, value: number): boolean {
    if (this.groups.state.destination !== 'pict') return false;
    if (this.open) this.open.look[name] = value;
    return true;
  }

  private end(picture: Picture, shape: Shape | undefined): void {
    const { groups } = this;
    const { links } = groups.flow;
    const { look } = picture;
    const data = picture.data.getBytes();
    const isScreen = look['wbitmap'] !== undefined;
    // Presence decides, not value: `wbitmap` with 0 still counts, and it wins over `dibitmap`.
    // With neither, the bytes stay as they are.
    const bytes = isScreen ? screenBitmapFile(data, look) : look['dibitmap'] === undefined ? data : bitmapFile(data);
    const name = groups.pictures.add(bytes);
    if (!name) return;
    const source = links.picture(name);
    // A shape takes only the picture: description and link go unused here.
    if (shape) {
      shape.picture = source[1];
      return;
    }
    const drawn = pictureInLine(source, () => groups.nextDrawing(), picture, bytes);
    if (!drawn) return;
    if (picture.link)
      drawn.find('wp:inline', 'wp:docPr')!.add(xml('a:hlinkClick', { 'r:id': links.link(picture.link) }));
    groups.addElement(drawn);
  }
}
