/*
 * Builds a field that is complete but for its value: begin sign, code, separator and end sign, in
 * that order. The begin sign supplies the field object, and the other two signs are tied to that
 * same object.
 */
import { fldchartype_End, fldchartype_Separate } from '../../common/base/codes/binary/documentBinary.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CComplexField } from './CComplexField.ts';
import type { FFData } from './FFData.ts';
import { ParaFieldChar } from './ParaFieldChar.ts';

/** Makes a field that has no value yet, in a run of its own that is to be put into the paragraph. */
export function makeField(
  paragraph: Paragraph,
  line: string,
  textPr?: CTextPr,
  formData: FFData | null = null,
): { run: ParaRun; field: CComplexField } {
  const run = paragraph.createRun();
  // The run gets a copy, so it does not share the caller's properties.
  if (textPr) run.Set_Pr(textPr.Copy());
  const begin = new ParaFieldChar();
  begin.ffData = formData;
  const field = begin.GetComplexField()!;
  const separate = new ParaFieldChar(fldchartype_Separate, field);
  const end = new ParaFieldChar(fldchartype_End, field);
  run.AddToContent(0, begin);
  run.AddInstrText(line);
  // Nothing goes in between this sign and the end, which is why the value starts out empty.
  run.AddToContent(run.Content.length, separate);
  run.AddToContent(run.Content.length, end);
  field.SetInstructionLine(line);
  field.SetSeparateChar(separate);
  field.SetEndChar(end);
  return { run, field };
}
