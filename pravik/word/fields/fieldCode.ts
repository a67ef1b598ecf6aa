import { fldchartype_End, fldchartype_Separate } from '../../common/base/codes/binary/documentBinary.ts';
import { KweWord } from '../../common/base/namespaces.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CComplexField } from './CComplexField.ts';
import { signOfRecipient } from './signOfRecipient.ts';

/** Where fields stand in braces within a code, as people write them. Other braces are letters of it. */
function innerFieldsIn(line: string): [begin: number, end: number][] {
  const found: [number, number][] = [];
  const begins: number[] = [];
  for (const { 0: brace, index } of line.matchAll(/(?<!\\)(?:\{(?=\s*(?:=|\p{L}+[\s}"\\]))|\})/gu)) {
    if (brace === '{') begins.push(index);
    else if (begins.length === 1) found.push([begins.pop()!, index]);
    else begins.pop();
  }
  return found;
}

/** Writes the code of a field into a run. What stands in braces becomes a field of its own; gives the place behind it. */
export function writeFieldCode(field: CComplexField, line: string, run: ParaRun, at: number): number {
  field.SetInstructionLine('');
  field.forgetInnerFields();
  field.InstructionItems = [];
  let [place, from] = [at, 0];
  const write = (letters: string): void => {
    const items = run.AddInstrText(letters, place);
    place += items.length;
    field.InstructionItems.push(...items);
    field.AddInstruction(letters);
  };
  for (const [begin, end] of innerFieldsIn(line)) {
    write(line.slice(from, begin));
    const char = new KweWord.ParaFieldChar();
    const inner = char.GetComplexField()!;
    run.AddToContent(place, char);
    place = writeFieldCode(inner, line.slice(begin + 1, end), run, place + 1);
    const [separate, close] = [fldchartype_Separate, fldchartype_End].map(
      (type) => new KweWord.ParaFieldChar(type, inner),
    );
    run.AddToContent(place++, separate!);
    place += run.AddInstrText(signOfRecipient(inner) ?? ' ', place).length;
    run.AddToContent(place++, close!);
    inner.SetSeparateChar(separate!);
    inner.SetEndChar(close!);
    field.SetInstructionCF(inner);
    from = end + 1;
  }
  write(line.slice(from));
  return place;
}
