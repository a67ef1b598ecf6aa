// A small document for the tests and benchmarks of the history: boxes in boxes, each with a text and a size.

import { g_oIdCounter, g_oTableId, History, resetIds, setHistory } from '../../base/globals.ts';
import { registerObjectClass } from '../../base/ids/objectClasses.ts';
import type { CMemory } from '../../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import { double, text } from '../../base/records/kinds.ts';
import { CHistory } from '../CHistory.ts';
import { registerChange } from '../changes/CChangesBase.ts';
import { propertyChange } from '../changes/CChangesBaseProperty.ts';
import { CChangesContentBase } from '../changes/CChangesContentBase.ts';

const boxType = 9001;
const changeTypes = { text: 0x7fff_0001, size: 0x7fff_0002, content: 0x7fff_0003 };

export class Box {
  Id = g_oIdCounter.Get_NewId();
  text = '';
  size: number | null = null;
  content: Box[] = [];
  get Content(): readonly Box[] {
    return this.content;
  }

  constructor() {
    g_oTableId.Add(this, this.Id);
  }

  Get_Id(): string {
    return this.Id;
  }

  /**
   * The type goes before the id, while Read_FromBinary2 begins at the id, so the reader must stand
   * behind the type by then.
   */
  Write_ToBinary2(writer: CMemory): void {
    writer.WriteLong(boxType);
    writer.WriteString2(this.Id);
  }

  /**
   * A box from the registered factory already has a fresh id from the counter; the written one
   * takes its place.
   */
  Read_FromBinary2(reader: FT_Stream2): void {
    this.Id = reader.GetString2();
  }

  /**
   * The change comes before the assignment, because it takes the old value from the field.
   */
  setText(value: string): void {
    History.Add(new BoxText(this, this.text, value));
    this.text = value;
  }

  setSize(value: number | null): void {
    History.Add(new BoxSize(this, this.size, value));
    this.size = value;
  }

  add(position: number, ...boxes: Box[]): void {
    History.Add(new BoxContent(this, position, boxes));
    this.content.splice(position, 0, ...boxes);
  }

  /**
   * The splice runs while the arguments are evaluated, so the change gets the very boxes that were
   * taken out: remove(1) on [a, b, c] records [b] at 1 and leaves [a, c].
   */
  remove(position: number, count = 1): void {
    History.Add(new BoxContent(this, position, this.content.splice(position, count), false));
  }

  /** The box and all in it, for comparison. */
  dump(): string {
    return `${this.Id}:${this.text}:${this.size}(${this.content.map((box) => box.dump()).join(',')})`;
  }
}
registerObjectClass(boxType, () => new Box());

const BoxText = propertyChange(changeTypes.text, text, (box: Box, value) => {
  box.text = value ?? '';
});

export const BoxSize = propertyChange(changeTypes.size, double, (box: Box, value) => {
  box.size = value ?? null;
});

/**
 * The base class gets the box's own array, not a copy, so edits to that array show in the box.
 */
export class BoxContent extends CChangesContentBase<Box, Box> {
  protected private_GetChangedArray(): Box[] {
    return this.Class.content;
  }
}
registerChange(changeTypes.content, BoxContent);

/** An empty document as it is when it was just opened: the same on every co-author's side. */
export function openDocument(): { root: Box; history: CHistory } {
  // The ids start over first, and the root is made in loading mode before the new history is set.
  // Loading mode has to end before a test makes boxes of its own.
  resetIds();
  g_oIdCounter.Set_Load(true);
  const root = new Box();
  g_oIdCounter.Set_Load(false);
  const history = new CHistory();
  setHistory(history);
  return { root, history };
}
