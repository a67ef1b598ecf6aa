// The records of an equation's layout. All lengths are millimetres.

export class CMathSize {
  width = 0;
  height = 0;
  /** How much of the height lies above the baseline. */
  ascent = 0;

  constructor(width = 0, height = 0, ascent = 0) {
    this.width = width;
    this.height = height;
    this.ascent = ascent;
  }

  get descent(): number {
    return this.height - this.ascent;
  }

  Set(other: CMathSize): void {
    this.width = other.width;
    this.height = other.height;
    this.ascent = other.ascent;
  }
}

/** A place relative to the start of the equation on its line: y is 0 on the baseline and grows downwards. */
export class CMathPosition {
  x: number;
  y: number;

  constructor(x = 0, y = 0) {
    this.x = x;
    this.y = y;
  }

  Set({ x, y }: { x: number; y: number }): void {
    this.x = x;
    this.y = y;
  }
}

/** Gathers the heights of what stands side by side on one baseline. */
export class CMathBoundsMeasures {
  ascent = 0;
  H = 0;

  get descent(): number {
    return this.H - this.ascent;
  }

  UpdateMetrics({ ascent, descent }: { ascent: number; descent: number }): void {
    const lowest = Math.max(this.descent, descent);
    this.ascent = Math.max(this.ascent, ascent);
    this.H = this.ascent + lowest;
  }
}

export interface MathBound {
  x: number;
  /** The baseline. */
  y: number;
  W: number;
  ascent: number;
  H: number;
}

/** Where the parts of an argument or an element lie: one for every range of every line, counted from its own first. */
export class CMathBounds {
  private lines: MathBound[][] = [];

  Reset(): void {
    this.lines = [];
  }

  at(line: number, range: number): MathBound {
    const ranges = (this.lines[line] ??= []);
    return (ranges[range] ??= { x: 0, y: 0, W: 0, ascent: 0, H: 0 });
  }

  find(line: number, range: number): MathBound | null {
    return this.lines[line]?.[range] ?? null;
  }

  SetWidth(line: number, range: number, width: number): void {
    this.at(line, range).W = width;
  }

  SetPos(line: number, range: number, { x, y }: { x: number; y: number }): void {
    Object.assign(this.at(line, range), { x, y });
  }

  SetMetrics(line: number, range: number, { ascent, descent }: { ascent: number; descent: number }): void {
    Object.assign(this.at(line, range), { ascent, H: ascent + descent });
  }

  save(): MathBound[][] {
    return this.lines.map((ranges) => ranges.map((bound) => ({ ...bound })));
  }

  load(saved: MathBound[][]): void {
    this.lines = saved.map((ranges) => ranges.map((bound) => ({ ...bound })));
  }
}

/** What the parts of an equation learn before they are measured. */
export class CMathRecalculateInfo {
  /** The equation stands in a line of text. */
  bInline = false;
  /** The parts being prepared belong to a fraction, or to a script, a limit or a reduced fraction. */
  bSmallFraction = false;
  bDecreasedComp = false;

  /** Prepares parts that are set smaller than what they belong to. */
  reduced(prepare: () => void): void {
    const { bDecreasedComp } = this;
    this.bDecreasedComp = true;
    prepare();
    this.bDecreasedComp = bDecreasedComp;
  }
}

/** What is being placed: a range of a line of the paragraph. */
export interface MathPositionInfo {
  CurLine: number;
  CurRange: number;
  /** Gathers where the operators stand at which a line may break. */
  DispositionOpers: number[] | null;
}
