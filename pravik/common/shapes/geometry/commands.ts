// The commands of paths. A definition holds texts (guide names or whole numbers), a computed command millimetres.

export const moveTo = 0;
export const lineTo = 1;
export const arcTo = 2;
export const bezier3 = 3;
export const bezier4 = 4;
export const close = 5;
/** Stands in definitions only: the arc through a point on it. */
export const ellipticalArcTo = 6;

/** How many numbers follow each kind in a compiled path. */
export const operandCounts = [2, 2, 6, 4, 6, 0] as const;

export type PathCommand =
  | { id: typeof moveTo | typeof lineTo; X: number; Y: number }
  | { id: typeof bezier3; X0: number; Y0: number; X1: number; Y1: number }
  | { id: typeof bezier4; X0: number; Y0: number; X1: number; Y1: number; X2: number; Y2: number }
  | { id: typeof arcTo; stX: number; stY: number; wR: number; hR: number; stAng: number; swAng: number }
  | { id: typeof close };

/** A definition command: its kind and the texts of its operands, in the order in which the change log holds them. */
export interface PathCommandInfo {
  id: number;
  [operand: string]: string | number;
}

/** The operand names of each definition command. */
export const operandNames: Record<number, readonly string[] | undefined> = {
  [moveTo]: ['X', 'Y'],
  [lineTo]: ['X', 'Y'],
  [bezier3]: ['X0', 'Y0', 'X1', 'Y1'],
  [bezier4]: ['X0', 'Y0', 'X1', 'Y1', 'X2', 'Y2'],
  [arcTo]: ['hR', 'wR', 'stAng', 'swAng'],
  [ellipticalArcTo]: ['x', 'y', 'a', 'b', 'c', 'd'],
};
