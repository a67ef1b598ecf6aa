import { isAllRtl, isBetweenLetters, resolveLevels, type Surroundings, visualOrder } from './bidiLevels.ts';
import { DIRECTION, FLAG, TYPE } from './KweBidi.ts';

export interface BidiFlowOwner<Data> {
  handleBidiFlow(data: Data, direction: number): void;
}

/** Something among the pieces that arranges itself. */
class Whole {
  constructor(readonly show: (direction: number) => void) {}
}

/** Takes the pieces of a line in the order of the text and hands them back in the order in which they stand. */
export class BidiFlow<Data> {
  private readonly owner: BidiFlowOwner<Data>;
  private isRtl = false;
  private getSurroundings: (() => Surroundings) | undefined;
  private data: (Data | Whole)[] = [];
  private types: number[] = [];
  private codes: number[] = [];
  /** All pieces so far run left to right, in a line that does: they need not wait. */
  private isPlain = true;

  constructor(owner: BidiFlowOwner<Data>) {
    this.owner = owner;
  }

  /** The pieces of the flow do not stand as they follow each other in the text. */
  get isReordered(): boolean {
    return !this.isPlain;
  }

  /** @param getSurroundings what stands before and after a line of a longer text */
  begin(isRtlDirection: boolean, getSurroundings?: () => Surroundings): void {
    this.isRtl = isRtlDirection;
    this.getSurroundings = getSurroundings;
    this.isPlain = !isRtlDirection;
    this.data = [];
    this.types = [];
    this.codes = [];
  }

  /** @param codePoint the character, where it is one: brackets keep to what stands between them */
  add(data: Data, bidiType: number, codePoint: number): void {
    this.data.push(data);
    this.types.push(bidiType);
    this.codes.push(codePoint);
    if (bidiType & (FLAG.RTL | FLAG.ARABIC | FLAG.EXPLICIT | FLAG.ISOLATE)) this.isPlain = false;
  }

  /**
   * Adds something that arranges itself, such as an equation: it shows itself where its turn comes, and may use the flow for
   * pieces of its own.
   */
  addWhole(show: (direction: number) => void): void {
    if (!this.isPlain) {
      this.data.push(new Whole(show));
      this.types.push(TYPE.ON);
      this.codes.push(0);
      return;
    }
    this.end();
    this.hand(new Whole(show), DIRECTION.L);
    this.begin(false);
  }

  private hand(one: Data | Whole, direction: number): void {
    if (!(one instanceof Whole)) {
      this.owner.handleBidiFlow(one, direction);
      return;
    }
    this.begin(false);
    one.show(direction);
    this.end();
  }

  end(): void {
    const { data, types, codes, isRtl, isPlain, getSurroundings } = this;
    this.data = [];
    this.types = [];
    this.codes = [];
    if (isPlain) {
      for (const one of data) this.hand(one, DIRECTION.L);
      return;
    }
    if (isRtl && isAllRtl(types)) for (const one of data.reverse()) this.hand(one, DIRECTION.R);
    else {
      const around = isBetweenLetters(types) ? undefined : getSurroundings?.();
      const levels = resolveLevels(types, codes, isRtl, around);
      for (const index of visualOrder(levels)) this.hand(data[index]!, levels[index]! & 1 ? DIRECTION.R : DIRECTION.L);
    }
    Object.assign(this, { isRtl, isPlain });
  }
}
