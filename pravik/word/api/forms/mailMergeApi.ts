import {
  c_oKweSectionBreakType,
  hdrftr_Footer,
  hdrftr_Header,
} from '../../../common/base/codes/binary/documentProperties.ts';
import { c_oKweError } from '../../../common/base/codes/editorNotices.ts';
import {
  fieldtype_ADDRESSBLOCK,
  fieldtype_GREETINGLINE,
  fieldtype_MERGEFIELD,
  fieldtype_REF,
} from '../../../common/base/codes/fieldTypes.ts';
import { para_Bookmark } from '../../../common/base/codes/paraItems.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { viewerPage } from '../../../common/base/viewerPage.ts';
import { pause } from '../../../common/view/frames.ts';
import { copyNotes } from '../../../exchange/clipboard/adoptContent.ts';
import { type CBookmarksManager, freeBookmarkName } from '../../annotations/CBookmarksManager.ts';
import { CParagraphBookmark } from '../../annotations/CParagraphBookmark.ts';
import { BinaryFileWriter } from '../../binary/BinaryFileWriter.ts';
import { noteReferencesOf, paragraphsOf } from '../../content/walk.ts';
import type { CDocument } from '../../document/CDocument.ts';
import type { Recipient } from '../../document/commands/documentMailMerge.ts';
import type { BlockElement } from '../../document/documentServices.ts';
import { settleMergeFields } from '../../fields/settleMergeFields.ts';
import { formsWithin } from '../../forms/formsWithin.ts';
import type { CHeaderFooter } from '../../headers-footers/CHeaderFooter.ts';
import { restartLists } from '../../numbering/restartLists.ts';
import { allItems } from '../../paragraph/items/itemWalks.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import { noteOf } from '../../run/elements/noteReferences.ts';
import { SectPr } from '../../sections/SectPr.ts';
import { leadReferences } from '../../transfer/leadReferences.ts';
import type { kwe_docs_api } from '../kwe_docs_api.ts';
import { countInLetters, isPageCount, keepNotesInLetters, numberLetters } from './letterNumbers.ts';

/** Milliseconds of work between two looks at what the person wants. */
const sliceTime = 200;

/** Headers and footers of the first page, of even ones, and of all others. */
const headerSlots: readonly (readonly [isFirst: boolean, isEven: boolean])[] = [
  [true, false],
  [false, true],
  [false, false],
];
const headersOf = (section: SectPr, isHeader: boolean): (CHeaderFooter | null)[] =>
  headerSlots.map((slot) => section.GetHdrFtr(isHeader, ...slot) as CHeaderFooter | null);

/** The sections that some blocks end. */
const sectionsOf = (blocks: readonly BlockElement[]): SectPr[] =>
  blocks.flatMap((block) => block.GetAllSectPrParagraphs().map((end) => end.Get_SectionPr()!));

/**
 * Each letter begins on a page of its own, which is its first one. It shows nothing there that only the end of the letter
 * before has above and below its pages.
 */
function beginLetter(document: CDocument, section: SectPr, all: readonly SectPr[]): void {
  section.Set_Type(c_oKweSectionBreakType.NextPage);
  section.SetPageNumStart(1);
  for (const isHeader of [true, false])
    for (const [index, own] of headersOf(section, isHeader).entries())
      if (!own && all.some((one) => headersOf(one, isHeader)[index]))
        document.createHdrFtr(section, isHeader ? hdrftr_Header : hdrftr_Footer, ...headerSlots[index]!);
}

const ownFields = [fieldtype_ADDRESSBLOCK, fieldtype_GREETINGLINE, fieldtype_MERGEFIELD, fieldtype_REF];
/** Whether a text tells of the recipient or of the letter, or repeats what stands in it. */
const isOwnText = (paragraphs: readonly Paragraph[]): boolean =>
  paragraphs.some((one) =>
    one.GetAllFields(false).some((field) => isPageCount(field) || ownFields.some((type) => field.CheckType(type))),
  );

/** A section like another one. Headers and footers that tell of the recipient are its own. */
function copySection(document: CDocument, from: SectPr): SectPr {
  const section = new SectPr(document);
  section.Copy(from);
  for (const isHeader of [true, false])
    for (const [index, shown] of headersOf(from, isHeader).entries())
      if (shown && isOwnText(shown.Content.GetAllParagraphs({ All: true })))
        document
          .createHdrFtr(section, shown.Type, ...headerSlots[index]!)
          .Content.fillWithCopies(shown.Content.Content, {});
  return section;
}

/** A copy of some blocks, as a letter with sections of its own. */
function copyLetter(document: CDocument, blocks: readonly BlockElement[]): BlockElement[] {
  const copies = blocks.map((block) => block.Copy(document));
  copyNotes(copies, document, {});
  for (const [at, block] of blocks.entries())
    for (const end of block.GetAllSectPrParagraphs()) {
      const place = block.GetAllParagraphs({ All: true }).indexOf(end);
      copies[at]!.GetAllParagraphs({ All: true })[place]!.Set_SectionPr(copySection(document, end.Get_SectionPr()!));
    }
  const last = copies.at(-1) as Paragraph | undefined;
  const end = last?.IsParagraph() && !last.Get_SectionPr() ? last : document.createParagraph();
  if (end !== last) copies.push(end);
  end.Set_SectionPr(copySection(document, document.GetFinalSectPr()));
  const sections = sectionsOf(copies);
  beginLetter(document, sections[0]!, sections);
  return copies;
}

/** Gives the bookmarks of each letter names of their own: its references lead to places in it. */
class LetterBookmarks {
  private readonly taken = new Set<string>();
  private lastId: number;
  private letter = 0;

  constructor(manager: CBookmarksManager) {
    this.lastId = Number(manager.GetNewBookmarkId());
    for (let index = manager.GetCount() - 1; index >= 0; index--) this.taken.add(manager.GetName(index).toLowerCase());
  }

  private newName(former: string): string {
    const name = freeBookmarkName(former, `_${this.letter}`, (one) => this.taken.has(one.toLowerCase()));
    this.taken.add(name.toLowerCase());
    return name;
  }

  rename(paragraphs: readonly Paragraph[]): void {
    this.letter++;
    const marks = paragraphs
      .flatMap(({ Content }) => [...allItems(Content)])
      .filter((item): item is CParagraphBookmark => item.Type === para_Bookmark);
    if (!marks.length) return;
    const former = new Set(marks.map((mark) => mark.GetBookmarkName()).filter(Boolean));
    const names = new Map(Array.from(former, (name) => [name, this.newName(name)]));
    const ids = new Map(Array.from(new Set(marks.map((mark) => mark.GetBookmarkId())), (id) => [id, ++this.lastId]));
    for (const mark of marks) {
      const [id, name] = [String(ids.get(mark.GetBookmarkId())), mark.GetBookmarkName()];
      mark.replaceBy(new CParagraphBookmark(mark.IsStart(), id, names.get(name) ?? name));
    }
    leadReferences(paragraphs, names);
  }
}

/**
 * Gives the forms of each letter keys of their own: forms of one key hold one value, and each recipient has another. Forms
 * that share a value within a letter go on doing so.
 */
function letterForms(template: readonly Paragraph[]): (paragraphs: readonly Paragraph[]) => void {
  const keys = template.flatMap((one) => formsWithin(one)).map((form) => form.GetValueKey() ?? '');
  let sign = '_';
  while (keys.some((key) => key.includes(sign))) sign += '_';
  let letter = 0;
  return (paragraphs) => {
    letter++;
    for (const form of paragraphs.flatMap((one) => formsWithin(one))) {
      const key = form.GetValueKey();
      if (key) form.SetValueKey(`${key}${sign}${letter}`);
    }
  };
}

/** All texts of a letter: its notes, and the headers and footers that no other one has. */
function paragraphsOfLetter(letter: readonly BlockElement[], shared: ReadonlySet<unknown>): Paragraph[] {
  const headers = sectionsOf(letter).flatMap((section) => section.GetAllHdrFtrs() as CHeaderFooter[]);
  const texts = [
    ...[...new Set(headers)].filter((header) => !shared.has(header)).map(({ Content }) => Content),
    ...noteReferencesOf(letter).flatMap((element) => noteOf(element) ?? []),
  ];
  return paragraphsOf([...letter, ...texts.flatMap(({ Content }) => Content as BlockElement[])]);
}

/**
 * Makes the text the letters to some recipients, one behind the other. Tells after each letter how many recipients have
 * theirs, and at the end whether anybody gets one.
 */
function* lettersTo(document: CDocument, recipients: readonly Recipient[]): Generator<number, boolean> {
  // Remarks are for who writes the letter.
  for (const id of document.GetAllComments()) document.RemoveComment(id, false);
  // So are suggestions: recipients get the text that has come of them.
  document.TrackRevisionsManager.CompleteTrackChanges();
  document.settling(() => document.settleContents(true));
  const template = [...document.Content];
  const sections = [...sectionsOf(template), document.GetFinalSectPr()];
  const headers = new Set<unknown>(sections.flatMap((section) => section.GetAllHdrFtrs()));
  const bookmarks = new LetterBookmarks(document.GetBookmarksManager());
  const renameForms = letterForms(paragraphsOfLetter(template, headers));
  // Fields of copies are known as such only once they are laid out.
  const groups = document.groupRecipients(recipients);
  if (!groups.length) return false;
  const writeCounts = countInLetters(document, sections.length === 1);
  const writeNumbers = numberLetters(document);
  if (groups.length > 1) keepNotesInLetters(document, sections);
  let done = 0;
  const fill = (group: readonly Recipient[]): void => {
    document.Update_MailMergeFields(group, done);
    done += group.length;
    writeCounts();
  };
  const letters: BlockElement[] = [];
  for (const [index, group] of groups.slice(0, -1).entries()) {
    fill(group);
    const letter = copyLetter(document, template);
    const paragraphs = paragraphsOfLetter(letter, headers);
    bookmarks.rename(paragraphs);
    renameForms(paragraphs);
    if (index > 0) restartLists(paragraphs, document.GetNumbering());
    letters.push(...letter);
    yield done;
  }
  fill(groups.at(-1)!);
  // The text stays short until all are there: each of them asks for its places.
  for (const [index, block] of letters.entries()) document.Internal_Content_Add(index, block, false);
  if (letters.length) {
    beginLetter(document, sections[0]!, sections);
    restartLists(paragraphsOfLetter(template, headers), document.GetNumbering());
  }
  settleMergeFields(document.getParagraphsOfAllTexts({ All: true }));
  writeNumbers();
  return true;
}

/** Makes all letters at once. Answers whether anybody gets one. */
export function mergeLetters(document: CDocument, recipients: readonly Recipient[]): boolean {
  const letters = lettersTo(document, recipients);
  let next = letters.next();
  while (!next.done) next = letters.next();
  return next.value;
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
  /**
   * Shows what a recipient gets: "kwe_onPreviewMailMergeResult" (index, or -1 at the end; whether all letters are being made).
   */
  kwe_PreviewMailMergeResult(index: number): void {
    this.shareBeforePreview();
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
      if (mergeLetters(document, recipients)) merged = new BinaryFileWriter(document).GetResult();
    });
    document.EndPreview_MailMergeResult();
    return merged;
  },
  /** Gives the person the letters to all recipients in one file. Many take a while: who ends the preview stops it. */
  async kwe_MailMerge(name: string): Promise<boolean> {
    const { logicDocument: document } = this;
    const page = viewerPage();
    if (!document?.MailMergeMap?.length || !page?.giveDocument) return false;
    this.shareBeforePreview();
    const letters = lettersTo(document, document.MailMergeMap);
    let done = 0;
    let merged: Uint8Array | null = null;
    let isForNobody = false;
    const goOn = (): void => {
      const end = performance.now() + sliceTime;
      for (;;) {
        const next = letters.next();
        if (!next.done) done = next.value;
        else if (next.value) merged = new BinaryFileWriter(document).GetResult();
        else isForNobody = true;
        if (next.done || performance.now() > end) return;
      }
    };
    try {
      document.withMergedText(goOn);
      while (!merged && !isForNobody) {
        this.sendEvent('kwe_onPreviewMailMergeResult', done - 1, true);
        await pause();
        if (!document.MailMergePreview) return true;
        document.goOnMerging(goOn);
      }
    } finally {
      document.EndPreview_MailMergeResult();
    }
    if (merged) await page.giveDocument(name, merged);
    else this.sendEvent('kwe_onError', c_oKweError.ID.NoRecipients, c_oKweError.Level.NoCritical);
    return true;
  },
});
