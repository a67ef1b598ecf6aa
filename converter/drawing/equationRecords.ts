// The records of old equations. Each begins with its kind; what that holds depends on the version: 3 is that of the equation
// editors of the nineties, 5 that of their successors.

export class UnknownEquationError extends Error {}

export interface EquationLine {
  readonly kind: 'line';
  /** The place is not shown. */
  readonly isNull: boolean;
  readonly parts: readonly EquationPart[];
}
export interface EquationCharacter {
  readonly kind: 'character';
  /** What the letter is in the equation: a variable, a number, a function … or, below 0, a font. */
  readonly style: number;
  readonly code: number;
  /** The code is that of a font, not of all scripts. */
  readonly isOfFont: boolean;
  /** Primes, dots and the like. */
  readonly marks: readonly number[];
}
export interface EquationTemplate {
  readonly kind: 'template';
  readonly selector: number;
  readonly variation: number;
  readonly parts: readonly EquationPart[];
}
/** Lines below each other. */
export interface EquationPile {
  readonly kind: 'pile';
  readonly parts: readonly EquationPart[];
}
export interface EquationMatrix {
  readonly kind: 'matrix';
  readonly columns: number;
  readonly parts: readonly EquationPart[];
}
export type EquationPart = EquationLine | EquationCharacter | EquationTemplate | EquationPile | EquationMatrix;

const Kind = {
  end: 0,
  line: 1,
  character: 2,
  template: 3,
  pile: 4,
  matrix: 5,
  mark: 6,
  ruler: 7,
  font: 8,
  size: 9,
  full: 10,
  subscript: 11,
  subscript2: 12,
  symbol: 13,
  subSymbol: 14,
  color: 15,
  colorDefinition: 16,
  fontDefinition: 17,
  preferences: 18,
  encoding: 19,
  firstFuture: 100,
} as const;

/** What the options of a record say, by version. */
const flags = {
  3: { moved: 8, isNull: 1, spacing: 4, ruler: 2, marks: 2, byteCode: 0, wordCode: 0, noCode: 0 },
  5: { moved: 8, isNull: 1, spacing: 4, ruler: 2, marks: 1, byteCode: 4, wordCode: 16, noCode: 32 },
} as const;

const deepest = 100;

export class EquationReader {
  readonly version: 3 | 5;
  private at = 5;
  private depth = 0;
  private readonly view: DataView;

  constructor(
    private readonly bytes: Uint8Array,
    /** How many bytes version 3 has for the distance between lines: its writers differ. */
    private readonly spacingSize: 1 | 2,
  ) {
    this.view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
    const version = bytes[0];
    if (version !== 3 && version !== 5) throw new UnknownEquationError(`version ${version}`);
    this.version = version;
    if (version === 3) return;
    // The key of the program, and whether the equation stands in a line of text.
    this.skipText();
    this.at++;
  }

  private byte(): number {
    if (this.at >= this.bytes.length) throw new UnknownEquationError('the equation ends early');
    return this.bytes[this.at++]!;
  }
  private word(): number {
    if (this.at + 2 > this.bytes.length) throw new UnknownEquationError('the equation ends early');
    this.at += 2;
    return this.view.getUint16(this.at - 2, true);
  }
  private skipText(): void {
    while (this.byte() !== 0);
  }
  /** A number that seldom needs more than a byte. */
  private unsigned(): number {
    const first = this.byte();
    return first === 255 ? this.word() : first;
  }
  private signed(): number {
    const first = this.byte();
    return this.version === 5 && first === 255 ? this.word() - 32_768 : first - 128;
  }

  /** The parts up to the end of the list that they stand in. */
  readParts(): EquationPart[] {
    const parts: EquationPart[] = [];
    if (++this.depth > deepest) throw new UnknownEquationError('the equation is nested too deeply');
    for (;;) {
      const tag = this.byte();
      const kind = this.version === 3 ? tag & 15 : tag;
      if (kind === Kind.end) break;
      const part = this.readPart(kind, tag >> 4);
      if (part) parts.push(part);
    }
    this.depth--;
    return parts;
  }

  private readPart(kind: number, tagOptions: number): EquationPart | undefined {
    if (kind >= Kind.line && kind <= Kind.matrix) return this.readShown(kind, this.options(tagOptions));
    this.skip(kind);
    return undefined;
  }

  private options(tagOptions: number): number {
    const options = this.version === 3 ? tagOptions : this.byte();
    if (options & flags[this.version].moved) {
      // How far the part was moved: two bytes, or two words behind them.
      const [dx, dy] = [this.byte(), this.byte()];
      if (dx === 128 && dy === 128) this.at += 4;
    }
    return options;
  }

  private readShown(kind: number, options: number): EquationPart {
    const own = flags[this.version];
    switch (kind) {
      case Kind.line: {
        if (options & own.spacing) this.at += this.version === 5 ? 2 : this.spacingSize;
        if (options & own.ruler) this.skipRuler();
        const isNull = (options & own.isNull) !== 0;
        return { kind: 'line', isNull, parts: isNull ? [] : this.readParts() };
      }
      case Kind.character:
        return this.readCharacter(options);
      case Kind.template: {
        const selector = this.byte();
        let variation = this.byte();
        if (this.version === 5 && variation & 128) variation = (variation & 127) | (this.byte() << 8);
        this.byte();
        return { kind: 'template', selector, variation, parts: this.readParts() };
      }
      case Kind.pile:
        this.at += 2;
        if (options & own.ruler) this.skipRuler();
        return { kind: 'pile', parts: this.readParts() };
      default: {
        this.at += 3;
        const [rows, columns] = [this.byte(), this.byte()];
        // The lines between the cells: two bits for each.
        this.at += Math.ceil((rows + 1) / 4) + Math.ceil((columns + 1) / 4);
        const parts = this.readParts();
        if (parts.length !== rows * columns) throw new UnknownEquationError('a matrix lacks cells');
        return { kind: 'matrix', columns, parts };
      }
    }
  }

  private readCharacter(options: number): EquationCharacter {
    const own = flags[this.version];
    const style = this.signed();
    const hasCode = !(options & own.noCode);
    let code = hasCode ? this.word() : 0;
    const place = options & own.byteCode ? this.byte() : options & own.wordCode ? this.word() : 0;
    if (!hasCode) code = place;
    const marks: number[] = [];
    if (options & own.marks) {
      for (let tag = this.byte(); tag !== Kind.end; tag = this.byte()) {
        if ((this.version === 3 ? tag & 15 : tag) !== Kind.mark)
          throw new UnknownEquationError('a letter has no marks');
        this.options(tag >> 4);
        marks.push(this.byte());
      }
    }
    return { kind: 'character', style, code, isOfFont: !hasCode || this.version === 3, marks };
  }

  private skipRuler(): void {
    if ((this.byte() & 15) !== Kind.ruler) throw new UnknownEquationError('a ruler is missing');
    this.skip(Kind.ruler);
  }

  /** Passes over what tells sizes, colours and fonts: the text around the equation gives it these. */
  private skip(kind: number): void {
    switch (kind) {
      case Kind.full:
      case Kind.subscript:
      case Kind.subscript2:
      case Kind.symbol:
      case Kind.subSymbol:
        return;
      case Kind.ruler:
        this.at += this.byte() * 3;
        return;
      case Kind.font:
        if (this.version === 3) {
          this.at += 2;
          this.skipText();
        } else {
          this.unsigned();
          this.at++;
        }
        return;
      case Kind.size: {
        const size = this.byte();
        this.at += size === 100 ? 3 : size === 101 ? 2 : 1;
        return;
      }
    }
    if (this.version === 3) throw new UnknownEquationError(`record ${kind}`);
    switch (kind) {
      case Kind.color:
        this.unsigned();
        return;
      case Kind.colorDefinition: {
        const options = this.byte();
        this.at += options & 1 ? 8 : 6;
        if (options & 4) this.skipText();
        return;
      }
      case Kind.fontDefinition:
        this.unsigned();
        this.skipText();
        return;
      case Kind.preferences:
        this.skipPreferences();
        return;
      case Kind.encoding:
        this.skipText();
        return;
    }
    if (kind < Kind.firstFuture) throw new UnknownEquationError(`record ${kind}`);
    this.at += this.unsigned();
  }

  private skipPreferences(): void {
    this.byte();
    // Sizes, then distances: lengths in half bytes, each with an end of its own.
    for (let list = 0; list < 2; list++) {
      let pair = 0;
      let isFirst = true;
      for (let count = this.byte(); count > 0; isFirst = !isFirst) {
        if (isFirst) pair = this.byte();
        if ((isFirst ? pair >> 4 : pair & 15) === 15) count--;
      }
    }
    for (let count = this.byte(); count > 0; count--) if (this.unsigned() !== 0) this.byte();
  }
}
