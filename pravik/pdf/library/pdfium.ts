import { init, type WrappedPdfiumModule } from '@embedpdf/pdfium';
import { readAsset } from '../../common/base/readAsset.ts';
import { offerSystemFont, readSystemFont } from './systemFont.ts';

// The library that reads, paints and writes PDF files. It is a program in WebAssembly with a memory of its own: what it is
// given is copied there, and has to be freed.

interface Heap {
  readonly HEAPU8: Uint8Array;
  readonly HEAPF32: Float32Array;
  readonly HEAPF64: Float64Array;
  readonly HEAP32: Int32Array;
}

/** A place in the library's memory, or one of its objects. */
export type Pointer = number;

/** Memory that is freed all at once. */
export class Memory {
  private readonly taken: Pointer[] = [];

  constructor(private readonly pdfium: Pdfium) {}

  take(size: number): Pointer {
    const pointer = this.pdfium.allocate(size);
    this.taken.push(pointer);
    return pointer;
  }
  floats(...values: readonly number[]): Pointer {
    const pointer = this.take(4 * values.length);
    this.pdfium.heap.HEAPF32.set(values, pointer / 4);
    return pointer;
  }
  integers(values: readonly number[]): Pointer {
    const pointer = this.take(4 * Math.max(1, values.length));
    this.pdfium.heap.HEAP32.set(values, pointer / 4);
    return pointer;
  }
  /** A text in UTF-16, with the zero that ends it. */
  text(text: string): Pointer {
    const pointer = this.take(2 * text.length + 2);
    const { HEAPU8: bytes } = this.pdfium.heap;
    for (let index = 0; index <= text.length; index++) {
      const unit = index < text.length ? text.charCodeAt(index) : 0;
      bytes[pointer + 2 * index] = unit;
      bytes[pointer + 2 * index + 1] = unit >>> 8;
    }
    return pointer;
  }
  free(): void {
    for (const pointer of this.taken) this.pdfium.free(pointer);
  }
}

/** The file needs more memory than there is. */
export class TooLarge extends Error {}

const utf16 = new TextDecoder('utf-16le', { ignoreBOM: true });

export class Pdfium {
  private constructor(readonly api: WrappedPdfiumModule) {}

  static async load(): Promise<Pdfium> {
    const file = new URL('../../../node_modules/@embedpdf/pdfium/dist/pdfium.wasm', import.meta.url);
    const [{ buffer: wasmBinary }, font] = await Promise.all([readAsset(file), readSystemFont()]);
    const api = await init({ wasmBinary } as Parameters<typeof init>[0]);
    api.PDFiumExt_Init();
    const pdfium = new Pdfium(api);
    offerSystemFont(pdfium, font);
    return pdfium;
  }

  /** Its memory may have grown since the last call: nobody keeps these. */
  get heap(): Heap {
    return this.api.pdfium as unknown as Heap;
  }

  allocate(size: number): Pointer {
    const pointer = this.api.pdfium.wasmExports.malloc(size);
    if (!pointer) throw new TooLarge('The file is too large for this device.');
    return pointer;
  }
  free(pointer: Pointer): void {
    this.api.pdfium.wasmExports.free(pointer);
  }
  copyIn(bytes: Uint8Array): Pointer {
    const pointer = this.allocate(bytes.length);
    this.heap.HEAPU8.set(bytes, pointer);
    return pointer;
  }
  copyOut(pointer: Pointer, length: number): Uint8Array<ArrayBuffer> {
    return this.heap.HEAPU8.slice(pointer, pointer + length) as Uint8Array<ArrayBuffer>;
  }

  /** Runs with memory that is free again afterwards. */
  using<Result>(run: (memory: Memory) => Result): Result {
    const memory = new Memory(this);
    try {
      return run(memory);
    } finally {
      memory.free();
    }
  }

  /** A text that the library writes into a place of the size that it asks for, with a zero at its end. */
  textOf(write: (buffer: Pointer, size: number) => number): string {
    const size = write(0, 0);
    if (size <= 2) return '';
    return this.using((memory) => {
      const buffer = memory.take(size);
      write(buffer, size);
      return utf16.decode(this.heap.HEAPU8.subarray(buffer, buffer + size - 2));
    });
  }

  /** Four numbers that the library writes side by side; null where it has none. */
  rectOf(write: (buffer: Pointer) => boolean): readonly [number, number, number, number] | null {
    return this.using((memory) => {
      const buffer = memory.take(16);
      if (!write(buffer)) return null;
      const [first, second, third, fourth] = this.heap.HEAPF32.subarray(buffer / 4, buffer / 4 + 4);
      return [first!, second!, third!, fourth!];
    });
  }

  /** The file that an open document is now. */
  fileOf(document: Pointer): Uint8Array<ArrayBuffer> {
    const { api } = this;
    const writer = api.PDFiumExt_OpenFileWriter();
    try {
      if (!api.PDFiumExt_SaveAsCopy(document, writer)) throw new Error('the file could not be written');
      const size = api.PDFiumExt_GetFileWriterSize(writer);
      return this.using((memory) => {
        const buffer = memory.take(size);
        api.PDFiumExt_GetFileWriterData(writer, buffer, size);
        return this.copyOut(buffer, size);
      });
    } finally {
      api.PDFiumExt_CloseFileWriter(writer);
    }
  }
}
