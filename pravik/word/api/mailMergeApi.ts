import { viewerPage } from '../../common/api/viewerPage.ts';
import { c_oKweSectionBreakType } from '../../common/base/codes/binary/documentProperties.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { copyNotes } from '../../common/clipboard/adoptContent.ts';
import { BinaryFileWriter } from '../binary/BinaryFileWriter.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { Recipient } from '../document/commands/documentMailMerge.ts';
import type { BlockElement } from '../document/documentServices.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { SectPr } from '../sections/SectPr.ts';
import type { kwe_docs_api } from './kwe_docs_api.ts';

/** Each letter begins on a page of its own, which is its first one. */
function beginLetter(section: SectPr): void {
  section.Set_Type(c_oKweSectionBreakType.NextPage);
  section.SetPageNumStart(1);
}

/** Puts a copy of some blocks before others, as a letter with sections of its own; gives how many blocks it has. */
function copyLetter(document: CDocument, blocks: readonly BlockElement[], index: number): number {
  const copies = blocks.map((block) => block.Copy(document));
  copyNotes(copies, document);
  const last = copies.at(-1) as Paragraph | undefined;
  const end = last?.IsParagraph() && !last.Get_SectionPr() ? last : document.createParagraph();
  if (end !== last) copies.push(end);
  const section = new SectPr(document);
  section.Copy(document.GetFinalSectPr());
  end.Set_SectionPr(section);
  for (const [at, copy] of copies.entries()) document.Internal_Content_Add(index + at, copy, false);
  const first = copies.flatMap((copy) => copy.GetAllSectPrParagraphs())[0]?.Get_SectionPr();
  if (first) beginLetter(first);
  return copies.length;
}

/** Makes the text the letters to some recipients, one behind the other. */
export function mergeLetters(document: CDocument, recipients: readonly Recipient[]): void {
  const template = [...document.Content];
  let index = 0;
  // Fields of copies are known as such only once they are laid out.
  for (const recipient of recipients.slice(0, -1)) {
    document.Update_MailMergeFields(recipient);
    index += copyLetter(document, template, index);
  }
  const own = template.flatMap((block) => block.GetAllSectPrParagraphs())[0]?.Get_SectionPr();
  if (recipients.length > 1) beginLetter(own ?? document.GetFinalSectPr());
  document.Update_MailMergeFields(recipients.at(-1)!);
}

/** Letters for many recipients. */
export const mailMergeApi = methodsOf<kwe_docs_api>()({
  /** A table of recipients: its first row names the fields. */
  kwe_SetMailMergeData(rows: readonly (readonly string[])[]): void {
    const [names = [], ...values] = rows;
    const recipients = values.map((row): Recipient => {
      return Object.fromEntries(names.map((name, column) => [name, String(row[column] ?? '')]));
    });
    this.logicDocument?.SetMailMergeData(names, recipients);
  },
  kwe_GetMailMergeData(): string[][] {
    return this.logicDocument?.Get_MailMergeReceptionsList() ?? [[]];
  },
  kwe_AddMailMergeField(name: string): void {
    this.logicDocument?.Add_MailMergeField(name);
  },
  /** Shows what a recipient gets: "kwe_onPreviewMailMergeResult" (index, or -1 at the end). */
  kwe_PreviewMailMergeResult(index: number): void {
    this.logicDocument?.Preview_MailMergeResult(index);
  },
  kwe_EndPreviewMailMergeResult(): void {
    this.logicDocument?.EndPreview_MailMergeResult();
  },

  /** The letters to some recipients, or to all, as one document; null without recipients. */
  Get_MailMergedDocument(start = 0, end?: number): Uint8Array | null {
    const { logicDocument: document } = this;
    const recipients = document?.MailMergeMap?.slice(Math.max(0, start), end === undefined ? undefined : end + 1);
    if (!document || !recipients?.length) return null;
    let merged: Uint8Array | null = null;
    document.withMergedText(() => {
      mergeLetters(document, recipients);
      merged = new BinaryFileWriter(document).GetResult();
    });
    document.EndPreview_MailMergeResult();
    return merged;
  },
  /** Gives the person the letters to all recipients in one file. */
  async kwe_MailMerge(name: string): Promise<boolean> {
    const merged = this.Get_MailMergedDocument();
    const page = viewerPage();
    if (!merged || !page?.giveDocument) return false;
    await page.giveDocument(name, merged);
    return true;
  },
});
