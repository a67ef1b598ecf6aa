import { c_oKweSmartArtTypesToNameBinRelationShip } from '../../base/codes/smartArtTypes.ts';
import { FileStream } from '../../base/memory/FT_Stream2.ts';
import { readAsset } from '../../base/readAsset.ts';
import { rootOfPages } from '../../base/rootOfPages.ts';

const folder = 'pravik/common/SmartArts/';
const drawingFile = `${folder}SmartArtDrawing/SmartArtDrawings.bin`;
const dataFile = (type: number): string =>
  `${folder}SmartArtData/${c_oKweSmartArtTypesToNameBinRelationShip[type]}.bin`;

/** The shapes of all diagrams that people choose from, and where those of each begin. */
interface DrawingStore {
  /** Null while it is on its way. */
  bin?: Uint8Array | null;
  shifts: Record<number, number>;
}

/**
 * The diagrams that people choose from, as files that ship with the pages: one with the shapes of all, for pictures, and one
 * for each with its data and definitions.
 */
export class CSmartArtBinCache {
  drawingBin: DrawingStore = { shifts: {} };
  dataBin: Record<number, Uint8Array | null | undefined> = {};
  /** Whoever waits for the same file shares one request. */
  private readonly loads = new Map<string, Promise<void>>();

  private load(name: string, take: (bytes: Uint8Array) => void, drop: () => void): Promise<void> {
    const running = this.loads.get(name);
    if (running) return running;
    const load = async (): Promise<void> => {
      try {
        take(await readAsset(new URL(name, rootOfPages())));
      } catch (error) {
        // The next one who asks tries it again.
        drop();
        throw error;
      } finally {
        this.loads.delete(name);
      }
    };
    const started = load();
    this.loads.set(name, started);
    return started;
  }

  async checkLoadDrawing(): Promise<void> {
    if (this.drawingBin.bin) return;
    this.drawingBin.bin = null;
    await this.load(
      drawingFile,
      (bytes) => this.initDrawingFromBin(bytes),
      () => {
        this.drawingBin = { shifts: {} };
      },
    );
  }

  async checkLoadData(type: number): Promise<void> {
    if (this.dataBin[type]) return;
    this.dataBin[type] = null;
    await this.load(
      dataFile(type),
      (bytes) => this.initDataFromBin(type, bytes),
      () => {
        this.dataBin[type] = undefined;
      },
    );
  }

  initDrawingFromBin(bytes: Uint8Array): void {
    const stream = new FileStream(bytes);
    const next = (): number => {
      stream.Skip2(1);
      return stream.GetULong();
    };
    const length = next();
    const start = stream.cur;
    const bin = bytes.slice(start, start + length);
    stream.Seek2(start + length);
    const end = next() + stream.cur;
    const shifts: Record<number, number> = {};
    while (stream.cur < end) shifts[stream.GetUChar()] = stream.GetULong();
    this.drawingBin = { bin, shifts };
  }

  initDataFromBin(type: number, bytes: Uint8Array): void {
    this.dataBin[type] = bytes;
  }

  /** Where the shapes of a diagram begin; null until they are there. */
  getDrawingInfo(type: number): { bin: Uint8Array; pos: number } | null {
    const { bin, shifts } = this.drawingBin;
    const pos = shifts[type];
    return bin && pos !== undefined ? { bin, pos } : null;
  }

  getDataBinary(type: number): Uint8Array | null {
    return this.dataBin[type] ?? null;
  }
}

export const g_oBinarySmartArts = new CSmartArtBinCache();
