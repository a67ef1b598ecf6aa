import type { FieldKind } from '../../base/records/record.ts';

/** A computed colour: four channels of 0 to 255. */
export class FormatRGBAColor {
  R: number;
  G: number;
  B: number;
  A: number;
  /** On the colour of a reference: it was never computed. */
  declare needRecalc?: boolean;

  constructor(R = 0, G = 0, B = 0, A = 255) {
    this.R = R;
    this.G = G;
    this.B = B;
    this.A = A;
  }

  /** Takes the channels of another colour; true when one of them differed. */
  take(other: Readonly<RGBA>): boolean {
    const isChanged = !isSameRGBA(this, other);
    this.R = other.R;
    this.G = other.G;
    this.B = other.B;
    this.A = other.A;
    return isChanged;
  }
}

export interface RGBA {
  R: number;
  G: number;
  B: number;
  A: number;
}

export const isSameRGBA = (first: Readonly<RGBA>, second: Readonly<RGBA>): boolean =>
  first.R === second.R && first.G === second.G && first.B === second.B && first.A === second.A;

/** A computed colour as the field of a record: four bytes in the history. */
export const rgba: FieldKind<FormatRGBAColor> = {
  copy(value) {
    const copy = new FormatRGBAColor(value.R, value.G, value.B, value.A);
    if (value.needRecalc !== undefined) copy.needRecalc = value.needRecalc;
    return copy;
  },
  isEqual: isSameRGBA,
  write(writer, { R, G, B, A }) {
    for (const channel of [R, G, B, A]) writer.WriteByte(channel);
  },
  read: (reader) => new FormatRGBAColor(reader.GetByte(), reader.GetByte(), reader.GetByte(), reader.GetByte()),
};
