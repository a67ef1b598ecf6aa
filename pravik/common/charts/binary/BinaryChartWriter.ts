import type { CMemory } from '../../base/memory/CMemory.ts';
import { addMethods } from '../../base/methods.ts';
import { pptx_content_writer } from '../../shapes/binary/pptx_content_writer.ts';
import { type Elements, elements, type Part } from './elements.ts';
import type { ItemForm } from './ItemForm.ts';

type ElementWriters = {
  /** Writes the items of an element into one that is open. */
  [Name in keyof Elements as `WriteCT_${Name}`]: (part: Part<Name>) => void;
};

export interface BinaryChartWriter extends ElementWriters {}

/** Writes charts, and parts of charts, that stand alone in some data. */
export class BinaryChartWriter {
  readonly memory: CMemory;

  constructor(memory: CMemory) {
    this.memory = memory;
  }

  writeElement(name: keyof Elements, part: object): void {
    pptx_content_writer.WritePPTXObject(this.memory, (writer) =>
      (elements[name] as unknown as ItemForm<object>).write(writer, part),
    );
  }
}

const writers = (Object.keys(elements) as (keyof Elements)[]).map((name) => [
  `WriteCT_${name}`,
  function (this: BinaryChartWriter, part: object): void {
    this.writeElement(name, part);
  },
]);
addMethods(BinaryChartWriter, [Object.fromEntries(writers)]);
