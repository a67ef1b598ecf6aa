import { CRunSpace } from '../../word/run/elements/CRunSpace.ts';
import { CRunTab } from '../../word/run/elements/CRunTab.ts';
import type { ParaRun } from '../../word/run/ParaRun.ts';
import { createTextElement } from '../../word/run/runContent.ts';

const tabs: readonly number[] = [0x09, 0x2009];
const spaces: readonly number[] = [0x20, 0xa0];

/** Adds text at the end of a run. */
export function addTextIntoRun(
  run: ParaRun,
  text: string,
  isTabBefore = false,
  isWithoutLastBlank = false,
  isTabAfter = false,
): void {
  const codes = Array.from(text, (letter) => letter.codePointAt(0)!);
  const isBlank = (code: number): boolean => tabs.includes(code) || spaces.includes(code);
  if (isWithoutLastBlank && codes.length && isBlank(codes.at(-1)!)) codes.pop();
  const elements = codes.flatMap((code) => {
    if (tabs.includes(code)) return new CRunTab();
    return spaces.includes(code) ? new CRunSpace() : (createTextElement(code) ?? []);
  });
  const all = [...(isTabBefore ? [new CRunTab()] : []), ...elements, ...(isTabAfter ? [new CRunTab()] : [])];
  for (const element of all) run.AddToContent(run.Content.length, element);
}
