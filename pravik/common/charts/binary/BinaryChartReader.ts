import type { FT_Stream2, StreamPosition } from '../../base/memory/FT_Stream2.ts';
import { addMethods } from '../../base/methods.ts';
import { BinaryPPTYLoader } from '../../shapes/binary/BinaryPPTYLoader.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import { type Elements, elements, type Part } from './elements.ts';
import type { ChartInput, ChartList } from './ItemForm.ts';

type ElementReaders = {
  /** Reads one item of the element: `ReadOk`, or `ReadUnknown` for one that it does not have. */
  [Name in keyof Elements as `ReadCT_${Name}`]: (type: number, length: number, into: Part<Name>) => number;
};

export interface BinaryChartReader extends ElementReaders {}

/** Reads charts, and parts of charts, that stand alone in some data. */
export class BinaryChartReader {
  readonly stream: FT_Stream2;
  /** The sheet or the document that the chart belongs to. */
  curWorksheet: object | null = null;
  /** The chart that texts belong to. */
  curChart: object | null = null;
  private readonly reader = new BinaryPPTYLoader();
  private readonly links: ChartInput['links'] = [];
  private readonly crossings: ChartInput['crossings'] = [];

  constructor(stream: FT_Stream2) {
    this.stream = stream;
  }

  /** Runs a reading at the stream's place, and leaves the stream behind it. */
  private at<Result>(read: (input: ChartInput) => Result): Result {
    const { reader, stream, curChart: chart, links, crossings } = this;
    reader.stream.FromStream(stream as StreamPosition);
    const result = read({ reader, chart, links, crossings });
    stream.Seek2(reader.stream.cur);
    return result;
  }

  /** Reads the items of an element that fill a length. */
  readElement<Name extends keyof Elements>(name: Name, length: number, into: Part<Name>): Part<Name> {
    const list = elements[name] as unknown as ChartList<Part<Name> & object>;
    return this.at((input) => list.readInto(input, length, into as Part<Name> & object));
  }

  readItem(name: keyof Elements, type: number, length: number, into: object): number {
    return this.at((input) => (elements[name] as unknown as ChartList<object>).readItem(input, type, length, into));
  }

  private readSpace(
    name: 'ChartSpace' | 'ChartExSpace',
    length: number,
    space: CChartSpace,
    owner: object | null,
  ): void {
    this.curWorksheet = owner;
    this.curChart = space;
    this.readElement(name, length, space);
    space.correctAxes();
  }

  ExternalReadCT_ChartSpace(length: number, space: CChartSpace, owner: object | null = null): void {
    this.readSpace('ChartSpace', length, space, owner);
  }
  ExternalReadCT_ChartExSpace(length: number, space: CChartSpace, owner: object | null = null): void {
    this.readSpace('ChartExSpace', length, space, owner);
  }
}

const readers = (Object.keys(elements) as (keyof Elements)[]).map((name) => [
  `ReadCT_${name}`,
  function (this: BinaryChartReader, type: number, length: number, into: object): number {
    return this.readItem(name, type, length, into);
  },
]);
addMethods(BinaryChartReader, [Object.fromEntries(readers)]);
