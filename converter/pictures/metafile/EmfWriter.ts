import { joinBytes } from '#pravik/common/base/joinBytes.ts';

export const EmfRecord = {
  header: 1,
  polygon: 3,
  polyline: 4,
  end: 14,
  backgroundMode: 18,
  textAlign: 22,
  textColor: 24,
  clip: 30,
  selectObject: 37,
  pen: 38,
  brush: 39,
  ellipse: 42,
  rectangle: 43,
  roundRectangle: 44,
  arc: 45,
  pie: 47,
  pixels: 81,
  font: 82,
  text: 84,
} as const;

/** Lengths in drawings are hundredths of a millimetre; so many are in a point. */
export const unitsOfPoint = 2540 / 72;

export const ints = (...values: readonly number[]): Uint8Array => new Uint8Array(Int32Array.from(values).buffer);

const wide = (text: string): Uint8Array =>
  new Uint8Array(Uint16Array.from({ length: text.length }, (_, at) => text.charCodeAt(at)).buffer);

const floats = (...values: readonly number[]): Uint8Array => new Uint8Array(Float32Array.from(values).buffer);

/** @param face the bits of bold, italic and underlined letters */
export function fontLook(name: string, height: number, face = 0): Uint8Array {
  const look = new Uint8Array(320);
  look.set(ints(-Math.round(height), 0, 0, 0, face & 1 ? 700 : 400));
  look[20] = face & 2 ? 1 : 0;
  look[21] = face & 4 ? 1 : 0;
  look.set(wide(name.slice(0, 31)), 28);
  return look;
}

export const textBlock = (text: string, x: number, y: number): Uint8Array[] => [
  ints(0, 0, -1, -1, 1),
  floats(1, 1),
  ints(x, y, text.length, 76, 0, 0, 0, 0, 0, 0),
  wide(text),
];

function record(type: number, ...parts: readonly Uint8Array[]): Uint8Array {
  const content = joinBytes(parts);
  const gap = -content.length & 3;
  return joinBytes([ints(type, 8 + content.length + gap), content, new Uint8Array(gap)]);
}

/** Writes a drawing that all office programs show. */
export class EmfWriter {
  private readonly records: Uint8Array[] = [];
  private readonly objects = new Map<string, number>();

  add(type: number, ...parts: readonly Uint8Array[]): void {
    this.records.push(record(type, ...parts));
  }

  /** Takes a pen, a brush or a font in hand; each is made once. */
  select(type: number, ...look: readonly Uint8Array[]): void {
    const key = `${type} ${look.map((part) => part.join()).join()}`;
    let place = this.objects.get(key);
    if (place === undefined) {
      place = this.objects.size + 1;
      this.objects.set(key, place);
      this.add(type, ints(place), ...look);
    }
    this.add(EmfRecord.selectObject, ints(place));
  }

  finish(right: number, bottom: number): Uint8Array {
    const box = ints(0, 0, right, bottom);
    const body = [...this.records, record(EmfRecord.end, ints(0, 16, 20))];
    const size = body.reduce((sum, part) => sum + part.length, 88);
    // The device has as many dots as the picture has hundredths of a millimetre.
    const device = [10_000, 10_000, 100, 100];
    const signature = 0x464d4520;
    const counts = [size, body.length + 1, this.objects.size + 1, 0, 0, 0];
    return joinBytes([record(EmfRecord.header, box, box, ints(signature, 0x10000, ...counts, ...device)), ...body]);
  }
}
