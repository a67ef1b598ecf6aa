import type { PdfLibrary } from '../library/PdfWorker.ts';
import type { PdfPart } from '../library/types.ts';

/** A page of an opened file: the file's number, and the page's place in it. */
export interface PdfSource {
  readonly file: number;
  readonly index: number;
}

interface Picture {
  readonly bitmap: ImageBitmap;
  readonly view: string;
  /** The page looks different now. */
  isStale: boolean;
}

/** How large a page is seen, and what of it; all, if that is not said. */
interface View {
  readonly width: number;
  readonly height: number;
  readonly part?: PdfPart;
}

/** Together, the pictures have no more dots. */
const mostPixels = 24_000_000;

const keyOf = ({ file, index }: PdfSource, isPart = false): string => `${file}:${index}${isPart ? ' part' : ''}`;
const nameOf = ({ width, height, part }: View): string =>
  [width, height, part?.x, part?.y, part?.columns, part?.rows].join();

/** The pictures of pages, as the library paints them. A page is asked for by who wants to see it, and comes a little later. */
export class PdfPictures {
  /** The newest stand last. */
  private readonly pictures = new Map<string, Picture>();
  /** Pages that can't be painted. */
  private readonly failed = new Set<string>();
  private readonly wanted = new Map<string, View & { source: PdfSource }>();
  private isBusy = false;

  constructor(
    private readonly library: PdfLibrary,
    /** Tells also whether it is the first picture of a page. */
    private readonly onArrival: (source: PdfSource, isFirst: boolean) => void,
  ) {}

  /** What there is of a page. If it has another size than the one that is wanted, a sharp one is on its way. */
  get(source: PdfSource, view: View, isSharp: boolean): ImageBitmap | null {
    const { part } = view;
    const key = keyOf(source, part !== undefined);
    const known = this.pictures.get(key);
    const isFitting = known?.view === nameOf(view);
    if ((!known || known.isStale || (isSharp && !isFitting)) && !this.failed.has(key))
      this.ask(key, { source, ...view });
    if (known) {
      this.pictures.delete(key);
      this.pictures.set(key, known);
    }
    return known && (isFitting || !part) ? known.bitmap : null;
  }

  /** The picture of a whole page, if there is one. */
  find(source: PdfSource): ImageBitmap | null {
    return this.pictures.get(keyOf(source))?.bitmap ?? null;
  }

  /** A page looks different now. Until its new picture is there, the old one stands for it. */
  invalidate(source: PdfSource): void {
    for (const isPart of [false, true]) {
      const key = keyOf(source, isPart);
      const known = this.pictures.get(key);
      if (known) known.isStale = true;
      this.failed.delete(key);
    }
  }

  private ask(key: string, request: View & { source: PdfSource }): void {
    this.wanted.delete(key);
    this.wanted.set(key, request);
    void this.paintNext();
  }

  /** What was asked for last is on the screen: it comes first. */
  private async paintNext(): Promise<void> {
    const next = [...this.wanted].at(-1);
    if (this.isBusy || !next) return;
    const [key, { source, ...view }] = next;
    this.wanted.delete(key);
    this.isBusy = true;
    const isFirst = !this.pictures.has(keyOf(source));
    try {
      const bitmap = await this.library.ask('render', [source.file, source.index, view.width, view.height, view.part]);
      if (bitmap) this.keep(key, bitmap, nameOf(view));
      else this.failed.add(key);
    } catch (error) {
      // The page stays as it was, or white.
      this.failed.add(key);
      console.warn('A page could not be painted:', error);
    }
    this.isBusy = false;
    this.onArrival(source, isFirst);
    void this.paintNext();
  }

  private keep(key: string, bitmap: ImageBitmap, view: string): void {
    this.pictures.get(key)?.bitmap.close();
    this.pictures.delete(key);
    this.pictures.set(key, { bitmap, view, isStale: false });
    let pixels = 0;
    for (const [other, { bitmap: one }] of [...this.pictures].reverse()) {
      pixels += one.width * one.height;
      if (pixels <= mostPixels || other === key) continue;
      one.close();
      this.pictures.delete(other);
    }
  }

  clear(): void {
    for (const { bitmap } of this.pictures.values()) bitmap.close();
    this.pictures.clear();
    this.wanted.clear();
  }
}
