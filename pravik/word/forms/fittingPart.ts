/*
 * Narrows an insertion in steps: line breaks, disallowed signs, excess length, then the format's
 * verdict on the joined text.
 */
import { countSigns, firstSigns, packNumber } from '../../common/text/signs.ts';
import type { ContentControl } from '../controls/ContentControl.ts';

/** As much of a text as a form takes between what stands in it already. */
export function fittingPart(form: ContentControl, before: string, text: string, after: string): string {
  const settings = form.GetTextFormPr();
  const format = settings?.GetFormat() ?? form.GetComboBoxPr()?.GetFormat();
  const plain = settings?.IsMultiLine() ? text : text.replace(/\s*[\r\n]+\s*/g, ' ');
  const allowed = format?.keepAllowed(plain) ?? plain;
  const most = settings?.GetMaxCharacters() ?? -1;
  // With a limit of 10 and 7 signs around the insertion, 3 fit; without a positive limit, length
  // is unbounded.
  const room = most > 0 ? Math.max(0, most - countSigns(before + after)) : Number.POSITIVE_INFINITY;
  const fitting = countSigns(allowed) > room ? firstSigns(packNumber(allowed), room) : allowed;
  // A refusal drops the whole insertion, since nothing shorter is tried.
  return format?.CheckOnFly(before + fitting + after) === false ? '' : fitting;
}
