import { styletype_Paragraph } from '../../common/base/codes/binary/documentProperties.ts';
import { runsOf } from '../../word/content/walk.ts';
import type { BlockElement } from '../../word/document/documentServices.ts';
import type { ParaRun } from '../../word/run/ParaRun.ts';
import type { CStyles } from '../../word/styles/CStyles.ts';
import { chainOf } from '../../word/styles/compileStyle.ts';
import type { DocumentPayload } from './documentPayload.ts';

// Lines are in their language wherever they go: it corrects their words, parts them at the end and reads their numbers.

type Origin = Pick<DocumentPayload, 'styles' | 'base'>;

/** The languages that words have by their styles and their document. Asked while the text names its own styles. */
export function inheritedLanguages(blocks: readonly BlockElement[], { styles, base }: Origin): Map<ParaRun, number> {
  const sheet = { Get: (id: string | null | undefined) => styles.get(id ?? '') ?? null };
  const languageOf = (id: string | null | undefined): number | undefined =>
    chainOf(sheet, id).findLast(({ TextPr }) => TextPr.Lang.Val !== undefined)?.TextPr.Lang.Val;
  const found = new Map<ParaRun, number>();
  for (const run of runsOf(blocks)) {
    const { Pr, Paragraph } = run;
    // Texts of shapes have their languages without styles.
    if (!Paragraph?.bFromDocument || Pr.Lang.Val !== undefined || languageOf(Pr.RStyle) !== undefined) continue;
    const language = languageOf(Paragraph.Pr.PStyle ?? base?.style) ?? base?.TextPr?.Lang.Val;
    if (language !== undefined) found.set(run, language);
  }
  return found;
}

/** Writes down the languages that words would lose with their new styles. The text has no history yet. */
export function keepLanguages(languages: ReadonlyMap<ParaRun, number>, styles: CStyles): void {
  const given = new Map<string | undefined, number | undefined>();
  for (const [run, language] of languages) {
    const style = run.Paragraph!.Pr.PStyle;
    if (!given.has(style)) given.set(style, styles.Get_Pr(style, styletype_Paragraph).TextPr.Lang.Val);
    if (given.get(style) !== language) run.Pr.Lang.Val = language;
  }
}
