export interface NaturalSize {
  /** In points. */
  readonly width: number;
  readonly height: number;
}

const usualDensity = 96;
const pointsPerInch = 72;

const ofPixels = (width: number, height: number, across = usualDensity, down = across): NaturalSize => ({
  width: (width / (across || usualDensity)) * pointsPerInch,
  height: (height / (down || usualDensity)) * pointsPerInch,
});

function sizeOfPng(view: DataView): NaturalSize {
  const [width, height] = [view.getUint32(16), view.getUint32(20)];
  for (let at = 8; at + 12 < view.byteLength; at += 12 + view.getUint32(at)) {
    const kind = view.getUint32(at + 4);
    if (kind === 0x49444154) break;
    const isPerMetre = kind === 0x70485973 && view.getUint8(at + 16) === 1;
    if (isPerMetre) return ofPixels(width, height, view.getUint32(at + 8) * 0.0254, view.getUint32(at + 12) * 0.0254);
  }
  return ofPixels(width, height);
}

function sizeOfJpeg(view: DataView): NaturalSize | undefined {
  let density = usualDensity;
  for (let at = 2; at + 9 < view.byteLength; at += 2 + view.getUint16(at + 2)) {
    const kind = view.getUint16(at);
    if (kind >> 8 !== 0xff) return undefined;
    if (kind === 0xffe0 && view.getUint32(at + 4) === 0x4a464946) {
      const unit = view.getUint8(at + 11);
      if (unit > 0) density = view.getUint16(at + 12) * (unit === 2 ? 2.54 : 1);
    }
    const isFrame = kind >= 0xffc0 && kind <= 0xffcf && ![0xffc4, 0xffc8, 0xffcc].includes(kind);
    if (isFrame) return ofPixels(view.getUint16(at + 7), view.getUint16(at + 5), density);
  }
  return undefined;
}

/** How large a picture is by itself, as its pixels and their density say; nothing for one that does not tell. */
export function naturalSize(bytes: Uint8Array): NaturalSize | undefined {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  if (bytes.length < 48) return undefined;
  const start = view.getUint32(0);
  try {
    if (start === 0x89504e47) return sizeOfPng(view);
    if (start >>> 16 === 0xffd8) return sizeOfJpeg(view);
    if (start === 0x47494638) return ofPixels(view.getUint16(6, true), view.getUint16(8, true));
    if (start >>> 16 === 0x424d) return ofPixels(view.getInt32(18, true), Math.abs(view.getInt32(22, true)));
    if (start === 0xd7cdc69a) {
      const unit = pointsPerInch / (view.getUint16(14, true) || 1440);
      const side = (from: number): number => (view.getInt16(from + 4, true) - view.getInt16(from, true)) * unit;
      return { width: side(6), height: side(8) };
    }
    if (start === 0x01000000) {
      const side = (from: number): number =>
        ((view.getInt32(from + 8, true) - view.getInt32(from, true)) * pointsPerInch) / 2540;
      return { width: side(24), height: side(28) };
    }
  } catch {
    // A damaged picture does not tell.
  }
  return undefined;
}
