import { long, type Scalar, text } from '../xml/scalars.ts';

/** A thousandth of a percent; the strict form of the standard writes the percent sign. */
export const percentage: Scalar<number> = {
  width: 'long',
  encode: (value) => (value.endsWith('%') ? Math.round(Number.parseFloat(value) * 1000) || 0 : long.encode(value)),
  decode: String,
};

export const percentageText: Scalar<string> = {
  ...text,
  encode: (value) => String(percentage.encode(value) ?? 0),
};

const emuPerUnit: Readonly<Record<string, number>> = {
  mm: 36_000,
  cm: 360_000,
  in: 914_400,
  pt: 12_700,
  pc: 152_400,
  pi: 152_400,
};

/** A length in 360,000ths of a centimetre, or with a unit of its own. */
export const emu: Scalar<number> = {
  width: 'long',
  encode(value) {
    const unit = emuPerUnit[value.slice(-2)];
    return unit ? Math.round(Number.parseFloat(value) * unit) || 0 : long.encode(value);
  },
  decode: String,
};

/** The same length in millimetres. */
export const millimetres: Scalar<number> = {
  width: 'double',
  encode: (value) => ((emu.encode(value) as number | undefined) ?? 0) / 36_000,
  decode: (value) => String(Math.round(value * 36_000)),
};
