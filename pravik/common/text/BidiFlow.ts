import { resolveLevels, visualOrder } from './bidiLevels.ts';
import { DIRECTION, FLAG } from './KweBidi.ts';

export interface BidiFlowOwner<Data> {
  handleBidiFlow(data: Data, direction: number): void;
}

/** Takes the pieces of a line in the order of the text and hands them back in the order in which they stand. */
export class BidiFlow<Data> {
  private readonly owner: BidiFlowOwner<Data>;
  private isRtl = false;
  private data: Data[] = [];
  private types: number[] = [];
  /** All pieces so far run left to right, in a line that does: they need not wait. */
  private isPlain = true;

  constructor(owner: BidiFlowOwner<Data>) {
    this.owner = owner;
  }

  /** The pieces of the flow do not stand as they follow each other in the text. */
  get isReordered(): boolean {
    return !this.isPlain;
  }

  begin(isRtlDirection: boolean): void {
    this.isRtl = isRtlDirection;
    this.isPlain = !isRtlDirection;
    this.data = [];
    this.types = [];
  }

  add(data: Data, bidiType: number): void {
    this.data.push(data);
    this.types.push(bidiType);
    if (bidiType & (FLAG.RTL | FLAG.ARABIC | FLAG.EXPLICIT | FLAG.ISOLATE)) this.isPlain = false;
  }

  end(): void {
    const { data, types, owner } = this;
    this.data = [];
    this.types = [];
    if (this.isPlain) {
      for (const one of data) owner.handleBidiFlow(one, DIRECTION.L);
      return;
    }
    const levels = resolveLevels(types, this.isRtl);
    for (const index of visualOrder(levels))
      owner.handleBidiFlow(data[index]!, levels[index]! & 1 ? DIRECTION.R : DIRECTION.L);
  }
}
