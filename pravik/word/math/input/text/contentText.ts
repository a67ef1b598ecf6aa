import { isMathRun, type MathArgument, type MathItem, type MathRun, type TextWriter } from '../model.ts';
import { MathText } from './MathText.ts';

type Nested<T> = T | Nested<T>[];

const isWriter = (item: unknown): item is TextWriter =>
  typeof item === 'object' && item !== null && 'Type' in item && 'GetTextOfElement' in item;

/** The text of pieces, model objects and strings in lists of any depth. */
export function ConvertMathTextToText(content: unknown): string {
  if (content === undefined || content === null) return '';
  if (Array.isArray(content)) return content.map(ConvertMathTextToText).join('');
  if (content instanceof MathText) return content.GetText();
  return isWriter(content) ? content.GetTextOfElement(false).GetText() : String(content);
}

/** The items of nested lists in one list. */
export function ContentWithStylesIterator<T>(list: readonly Nested<T>[]): T[] {
  const items: T[] = [];
  for (const item of list) {
    if (!Array.isArray(item)) items.push(item);
    else for (const inner of ContentWithStylesIterator(item)) items.push(inner);
  }
  return items;
}

/** The place of a character: the run's index in its argument, and the character's in the run. */
export interface PastePosition {
  GetMathPos(): number;
  GetPosition(): number;
}

/** Inserts a text at a character of an argument, one math character for each code unit. */
export function AddTextByPos(content: MathArgument, position: PastePosition, text: string): void {
  const run = content.Content[position.GetMathPos()];
  if (!isMathRun(run)) return;
  const at = position.GetPosition();
  for (let i = 0; i < text.length; i++) run.private_AddItemToRun(at + i, { value: text.charCodeAt(i) });
}

/** Walks over the characters of an argument from the cursor back. */
export class CMathContentIterator {
  private readonly _content: readonly MathItem[];
  /** The item to enter next. */
  private _index: number;
  private _paraRun: MathRun | undefined;
  private _nParaRun = -1;
  private _runIndex = -1;
  private isStarted = false;

  constructor(content: MathArgument) {
    this._content = content.Content;
    this._index = Math.min(content.CurPos, content.Content.length - 1);
  }

  IsHasContent(): boolean {
    return (this._paraRun !== undefined && this._nParaRun >= 0) || this._index >= 0;
  }

  /** The place of the character that was read last. */
  get place(): [item: number, character: number] {
    return [this._runIndex, this._nParaRun + 1];
  }

  /** The run of that character. */
  get run(): MathRun | undefined {
    return this._paraRun;
  }

  Next(isStr: true): string | false;
  Next(isStr?: boolean): string | number | false;
  Next(isStr = false): string | number | false {
    while (this._nParaRun < 0) {
      const item = this._content[this._index];
      if (!isMathRun(item)) return false;
      this._runIndex = this._index--;
      this._paraRun = item;
      const end = this.isStarted ? item.Content.length : Math.min(item.State.ContentPos, item.Content.length);
      this.isStarted = true;
      this._nParaRun = end - 1;
    }
    return this.GetValue(isStr);
  }

  private GetValue(isStr: boolean): string | number {
    const value = this._paraRun!.Content[this._nParaRun--]!.value ?? 0;
    return isStr ? String.fromCodePoint(value) : value;
  }

  /** The next character; the walk stays where it is. */
  NextCopy(): string | false {
    const copy: CMathContentIterator = Object.assign(Object.create(CMathContentIterator.prototype), this);
    return copy.Next(true);
  }
}
