import { CRunTab } from '../../word/run/elements/CRunTab.ts';
import type { ParaRun } from '../../word/run/ParaRun.ts';
import { createTextElement } from '../../word/run/runContent.ts';

const tab = 0x09;
const blanks: readonly number[] = [tab, 0x20, 0xa0];

/** Adds text at the end of a run. Blanks that hold words together, and narrow ones, stay what they are. */
export function addTextIntoRun(
  run: ParaRun,
  text: string,
  isTabBefore = false,
  isWithoutLastBlank = false,
  isTabAfter = false,
): void {
  const codes = Array.from(text, (letter) => letter.codePointAt(0)!);
  if (isWithoutLastBlank && blanks.includes(codes.at(-1)!)) codes.pop();
  const elements = codes.flatMap((code) => (code === tab ? new CRunTab() : (createTextElement(code) ?? [])));
  const all = [...(isTabBefore ? [new CRunTab()] : []), ...elements, ...(isTabAfter ? [new CRunTab()] : [])];
  for (const element of all) run.AddToContent(run.Content.length, element);
}
