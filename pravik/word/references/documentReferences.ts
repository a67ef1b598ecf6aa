import { fieldtype_PAGEREF, fieldtype_SEQ, fieldtype_TOC } from '../../common/base/codes/fieldTypes.ts';
import {
  historydescription_Document_AddBookmark,
  historydescription_Document_AddTableOfContents,
  historydescription_Document_RemoveBookmark,
  historydescription_Document_RemoveTableOfContents,
  historydescription_Document_UpdateFields,
} from '../../common/base/codes/historyDescriptions.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CParagraphBookmark } from '../annotations/CParagraphBookmark.ts';
import { isFilled, isMarkedRemoved } from '../annotations/textPlaces.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import { CBlockLevelSdt } from '../controls/CBlockLevelSdt.ts';
import type { CDocument } from '../document/CDocument.ts';
import { CSelectedElementsInfo } from '../document/CSelectedElementsInfo.ts';
import type { CComplexField } from '../fields/CComplexField.ts';
import { isFieldKept } from '../fields/documentFields.ts';
import type { CFieldInstructionSEQ } from '../fields/instructions/CFieldInstructionSEQ.ts';
import { CFieldInstructionTOC } from '../fields/instructions/CFieldInstructionTOC.ts';
import { CFieldInstructionPAGEREF, FieldInstructionREF } from '../fields/instructions/referenceInstructions.ts';
import { makeField } from '../fields/newField.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { OutlineEntry } from '../paragraph/paragraphFields.ts';
import type { CTableOfContentsPr } from './CTableOfContentsPr.ts';
import { fillTables, namesOtherPages, newEntriesOf, numberTables } from './fillTable.ts';
import { numberOf } from './tableEntries.ts';

const tocLevels = 9;

const isTable = (field: CComplexField, isContents: boolean): boolean =>
  field.CheckType(fieldtype_TOC) && (field.GetInstruction() as CFieldInstructionTOC).IsTableOfContents() === isContents;

const isEntryOfContents = (field: CComplexField): boolean =>
  field.CheckType(fieldtype_PAGEREF) && field.InstructionLine.includes('_Toc');

export type ReferenceKind = 'heading' | 'numbered' | 'bookmark' | 'footnote' | 'endnote' | 'caption';

/** What cross references can lead to: a paragraph, or a bookmark by its name. */
export interface ReferenceTarget {
  readonly text: string;
  readonly paragraph: Paragraph | null;
  readonly name?: string;
}

const oneLine = (paragraph: Paragraph): string => {
  const options = { TabSymbol: ' ', Numbering: false };
  const text = paragraph.GetText(options).replaceAll(/\s+/g, ' ').trim();
  const number = paragraph.HaveNumbering() ? paragraph.GetNumberingText() : '';
  return number ? `${number} ${text}` : text;
};

/** It is in the text, and not only marked as removed. */
const isLeft = (field: CComplexField): boolean => field.isInText() && !field.isMarkedRemoved();

/**
 * Whether an update would bring other words. People suit gaps and capitals to their own sentence, and where the words have gone,
 * there are none to bring.
 */
function saysOther(field: CComplexField): boolean {
  const wordsOf = (text = ''): string => text.replace(/\s+/g, '').toLowerCase();
  const words = wordsOf(field.CalculateValue());
  return words !== '' && words !== wordsOf(field.GetFieldValueText());
}

function removeMarks(marks: readonly CParagraphBookmark[]): void {
  for (const mark of marks) {
    const index = mark.GetPosInParent();
    const parent = mark.GetParent();
    if (parent && index >= 0) parent.RemoveFromContent(index, 1, true);
  }
}

/** Tables of contents and of figures, bookmarks, and what references lead to. */
export const documentReferences = methodsOf<CDocument>()({
  // Tables of contents

  tablesOfContents(isContents: boolean): CComplexField[] {
    const found = this.GetAllParagraphs({ All: true, OnlyMainDocument: true }).flatMap((paragraph) =>
      paragraph.GetAllFields(false).filter((field) => isTable(field, isContents)),
    );
    return [...new Set(found)];
  },

  /** Whether a table of contents or a reference names another page than that of what it leads to, and may be brought up to date. */
  hasOldPages(): boolean {
    const tables = [true, false].flatMap((isContents) => this.tablesOfContents(isContents));
    const isOpen = (field: CComplexField): boolean => !isFieldKept(field);
    let isOld = false;
    this.withFieldSources(() => {
      isOld =
        tables.some((table) => isOpen(table) && namesOtherPages(table)) ||
        this.getPageReferences().some((field) => isOpen(field) && saysOther(field));
    });
    return isOld;
  },

  /** What tables of contents and references would say now, each that says something else. */
  newWordsOfReferences(): string[] {
    const tables = [true, false].flatMap((isContents) => this.tablesOfContents(isContents));
    const listed = tables.map((table) => (isFieldKept(table) ? null : newEntriesOf(this, table)));
    const repeated = this.getAllFields().map((field) => {
      const instruction = field.GetInstruction();
      if (!(instruction instanceof FieldInstructionREF) || !instruction.repeatsText() || !field.isReference())
        return null;
      const isFound = isLeft(field) && field.bookmarkOf(instruction.GetBookmarkName()) !== null;
      if (!isFound || isFieldKept(field) || field.isWithinSource(instruction) || field.keepsResult()) return null;
      return saysOther(field) ? (field.CalculateValue() ?? null) : null;
    });
    return [...listed, ...repeated].filter((words) => words !== null);
  },

  /** Whether a reference says that what it leads to is not in the document. */
  hasLostReferences(): boolean {
    return this.getAllFields().some((field) => field.saysNoSource());
  },

  /** Fields beside tables of contents that name the page of something, and find that. */
  getPageReferences(): CComplexField[] {
    return this.getAllFields().filter((field) => {
      const instruction = field.GetInstruction();
      if (!(instruction instanceof CFieldInstructionPAGEREF) || isEntryOfContents(field)) return false;
      const isNumber = !instruction.IsPositionRelative() && !field.isLive();
      return isNumber && isLeft(field) && field.bookmarkOf(instruction.GetBookmarkName()) !== null;
    });
  },

  /** The table with the cursor, or the first one of the document: the field, or a control without one that stands for it. */
  GetTableOfContents(isCurrent = false): object | null {
    if (isCurrent) return this.GetSelectedElementsInfo().GetTableOfContents();
    return this.GetAllTablesOfContentsInDoc()[0] ?? null;
  },
  /** Controls come before fields that have none around them. */
  GetAllTablesOfContentsInDoc(): object[] {
    const controls = this.GetAllContentControls().filter(
      (control): control is CBlockLevelSdt => control instanceof CBlockLevelSdt && control.IsBuiltInTableOfContents(),
    );
    const inner = new Set(controls.map((control) => control.GetInnerTableOfContents()));
    return [...controls, ...this.tablesOfContents(true).filter((field) => !inner.has(field))];
  },
  GetAllTablesOfFigures(isCurrent = false): CComplexField[] {
    if (!isCurrent) return this.tablesOfContents(false);
    const all = new CSelectedElementsInfo({ CheckAllSelection: true, AddAllComplexFields: true });
    return this.GetSelectedElementsInfo(all).GetAllTablesOfFigures();
  },

  /** Fills tables anew, within the step in hand. */
  fillTables(fields: readonly CComplexField[]): void {
    fillTables(this, fields);
  },

  currentTable(): CComplexField | null {
    const found = this.GetTableOfContents(true);
    const field = found instanceof CBlockLevelSdt ? found.GetInnerTableOfContents() : found;
    return (field as CComplexField | null) ?? this.GetAllTablesOfFigures(true)[0] ?? null;
  },

  /** Puts a table in front of the paragraph with the cursor, or gives the one that is there already other settings. */
  AddTableOfContents(settings: CTableOfContentsPr): void {
    const known = this.currentTable();
    // The texts of charts and diagrams have none.
    if (this.GetCurrentParagraph(true)?.bFromDocument === false) return;
    this.edit(historydescription_Document_AddTableOfContents, () => {
      this.setTableLooks(settings);
      if (known) known.SetPr(settings);
      const field = known ?? this.insertTable(settings);
      if (field) fillTables(this, [field]);
    });
  },

  insertTable(settings: CTableOfContentsPr): CComplexField | null {
    this.RemoveSelection();
    const current = this.GetCurrentParagraph(true);
    const container = current?.Parent as unknown as CDocumentContentBase | null | undefined;
    if (!current || !container) return null;
    const instruction = new CFieldInstructionTOC();
    instruction.SetPr(settings);
    const isContents = settings.get_Caption() === undefined;
    const control = isContents ? new CBlockLevelSdt(this, container) : null;
    control?.SetDocPartObj(null, 'Table of Contents', true);
    const paragraph = control ? control.GetContent().GetFirstParagraph()! : container.createParagraph();
    const { run, field } = makeField(paragraph, instruction.ToString());
    paragraph.AddToContent(0, run);
    const isBehind = !current.IsCursorAtBegin() && !current.IsEmpty();
    container.AddToContent(current.Index + (isBehind ? 1 : 0), control ?? paragraph);
    // Text can go on below it.
    if (control && container.Content.at(-1) === control)
      container.AddToContent(container.Content.length, container.createParagraph());
    return field;
  },

  /** The styles of entries. */
  getTableStyles(isContents: boolean): (string | null)[] {
    const { Styles } = this;
    if (!Styles) return [];
    return isContents
      ? Array.from({ length: tocLevels }, (_, level) => Styles.GetDefaultTOC(level))
      : [Styles.GetDefaultTOF()];
  },

  /** All tables have the looks of their styles in common. */
  setTableLooks(settings: CTableOfContentsPr): void {
    const type = settings.get_StylesType();
    if (type === undefined) return;
    const isContents = settings.get_Caption() === undefined;
    for (const [level, id] of this.getTableStyles(isContents).entries()) {
      const style = this.Styles?.Get(id);
      if (!style) continue;
      style.Clear(style.Name, style.BasedOn, style.Next, style.Type);
      if (isContents) style.CreateTOC(level, type);
      else style.CreateTOF(type);
    }
  },

  /**
   * Makes the entries of all tables anew, or brings all page numbers up to date, those of references in the text, too; of one
   * table alone, if it is given.
   */
  UpdateTablesOfContents(isOnlyPages = false, given?: CComplexField | null): void {
    const tables = given ? [given] : [...this.tablesOfContents(true), ...this.tablesOfContents(false)];
    const references = isOnlyPages && !given ? this.getPageReferences() : [];
    const isOpen = (field: CComplexField): boolean => !isFieldKept(field);
    if (![...tables, ...references].some(isOpen)) {
      if (tables.length + references.length) this.tellLocked();
      return;
    }
    this.edit(historydescription_Document_UpdateFields, () => {
      const state = this.SaveDocumentState();
      if (isOnlyPages) numberTables(this, tables.filter(isOpen), references.filter(isOpen));
      else fillTables(this, tables.filter(isOpen));
      this.LoadDocumentState(state);
    });
  },

  /** The table at the cursor, or else the document's first one. */
  RemoveTableOfContents(): void {
    const around = this.GetSelectedElementsInfo().GetBlockLevelSdt();
    const found =
      (around instanceof CBlockLevelSdt && around.IsBuiltInTableOfContents() ? around : null) ??
      this.GetTableOfContents(true) ??
      this.GetAllTablesOfFigures(true)[0] ??
      this.GetTableOfContents();
    if (!found) return;
    if (found instanceof CBlockLevelSdt && !found.CanBeDeleted()) {
      this.tellLocked();
      return;
    }
    const remove = (): void => {
      this.RemoveSelection();
      if (found instanceof CBlockLevelSdt) {
        const container = found.Parent as unknown as CDocumentContentBase;
        const { Index } = found;
        container.RemoveFromContent(Index, 1);
        container.Content[Math.min(Index, container.Content.length - 1)]!.MoveCursorToStartPos(false);
        container.SetThisElementCurrent();
        return;
      }
      const field = found as CComplexField;
      const paragraphs = field.valueParts().map(({ paragraph }) => paragraph);
      field.MoveCursorOutsideElement();
      field.RemoveField();
      for (const paragraph of paragraphs.slice(0, -1)) {
        const container = paragraph.Parent as unknown as CDocumentContentBase;
        if (paragraph.IsEmpty()) container.RemoveFromContent(paragraph.Index, 1);
      }
    };
    const elements = found instanceof CBlockLevelSdt ? [found] : this.elementsOfField(found as CComplexField);
    this.edit(historydescription_Document_RemoveTableOfContents, remove, undefined, { elements });
  },

  // Bookmarks

  /** Marks the selected text, or the place of the cursor. A bookmark of that name moves there. */
  AddBookmark(name: string): void {
    if (!name) return;
    const { BookmarksManager: manager } = this;
    this.edit(historydescription_Document_AddBookmark, () => {
      this.removeBookmark(name);
      const id = manager.GetNewBookmarkId();
      const selected = this.IsSelectionUse() ? this.getSelectedParagraphs() : [];
      const [first, last] = [selected[0], selected.at(-1)];
      const [start, end] = [new CParagraphBookmark(true, id, name), new CParagraphBookmark(false, id, name)];
      if (first && last) {
        // The end comes first, so that it does not move.
        last.AddBookmarkChar(end, true, last.GetSelectDirection() < 0);
        first.AddBookmarkChar(start, true, first.GetSelectDirection() > 0);
      } else {
        const paragraph = this.GetCurrentParagraph(true);
        paragraph?.AddBookmarkChar(start);
        paragraph?.AddBookmarkChar(end);
      }
    });
  },

  removeBookmark(name: string): void {
    removeMarks(this.BookmarksManager.GetBookmarkByName(name) ?? []);
  },
  /**
   * Text that stays after all has its bookmarks for itself again: those of the same name elsewhere came with the changes. Where
   * the text has gone, these hold.
   * @param left their starts, while it was marked as removed
   */
  bringBookmarksBack(left: ReadonlySet<CParagraphBookmark>): void {
    const { BookmarksManager: manager } = this;
    for (const start of left) {
      const same = manager.getBookmarksByName(start.GetBookmarkName());
      const own = same.find(([one]) => one === start);
      if (!own || same.length < 2 || isMarkedRemoved(own)) continue;
      const isBack = isFilled(own);
      for (const one of same) if ((one === own) !== isBack) removeMarks(one);
    }
  },
  RemoveBookmark(name: string): void {
    const marks = this.BookmarksManager.GetBookmarkByName(name) ?? [];
    const elements = marks.flatMap((mark) => mark.GetParagraph() ?? []);
    if (elements.length === 0) return;
    const remove = (): void => this.removeBookmark(name);
    this.edit(historydescription_Document_RemoveBookmark, remove, undefined, { elements });
  },
  GoToBookmark(name: string, isSelecting = false): void {
    if (isSelecting) this.BookmarksManager.SelectBookmark(name);
    else this.goToBookmark(name);
  },

  // What references can lead to

  /** The labels that captions are numbered with. */
  getCaptionLabels(): string[] {
    const labels = this.GetAllParagraphs({ All: true, OnlyMainDocument: true }).flatMap((paragraph) =>
      paragraph
        .GetAllFields(false)
        .flatMap((field) =>
          field.CheckType(fieldtype_SEQ) ? ((field.GetInstruction() as CFieldInstructionSEQ).Id ?? []) : [],
        ),
    );
    return [...new Set(labels)];
  },

  /** Those of the main text whose number can be referred to; a bullet is none, nor is one that was deleted. */
  GetAllNumberedParagraphs(): Paragraph[] {
    return this.GetAllParagraphs({ All: true, Shapes: false, DoNotAddRemoved: true }).filter((paragraph) =>
      paragraph.getNumberingLevel(paragraph.GetNumPr())?.IsNumbered(),
    );
  },

  getReferenceTargets(kind: ReferenceKind, label = ''): ReferenceTarget[] {
    const targetsOf = (paragraphs: readonly Paragraph[]): ReferenceTarget[] =>
      paragraphs.map((paragraph) => ({ paragraph, text: oneLine(paragraph) }));
    const all = (): Paragraph[] => this.GetAllParagraphs({ All: true, OnlyMainDocument: true });
    switch (kind) {
      case 'heading': {
        const headings: OutlineEntry[] = [];
        this.GetOutlineParagraphs(headings, { SkipEmptyParagraphs: true, OutlineStart: 1, OutlineEnd: 9 });
        return targetsOf(headings.map(({ Paragraph: paragraph }) => paragraph));
      }
      case 'numbered':
        return targetsOf(this.GetAllNumberedParagraphs());
      case 'caption':
        return targetsOf(all().filter((paragraph) => numberOf(paragraph, label)));
      case 'bookmark': {
        const { BookmarksManager: manager } = this;
        return Array.from({ length: manager.GetCount() }, (_, index) => manager.GetName(index))
          .filter((name) => !manager.IsHiddenBookmark(name))
          .map((name) => ({ text: name, name, paragraph: null }));
      }
      default: {
        // Notes get their numbers with their pages.
        if (this.FullRecalc.Continue) this.RecalculateAllAtOnce();
        const notes = kind === 'footnote' ? this.GetFootnotesList() : this.GetEndnotesList();
        return notes.map((note) => {
          const [paragraph, mark] = [note.GetFirstParagraph()!, note.GetRef()];
          // Many notes say the same: "Ibid." Marks of one's own stand in the text.
          const number = mark?.IsCustomMarkFollows() ? '' : (mark?.private_GetString() ?? '');
          return { paragraph, text: `${number} ${oneLine(paragraph)}`.trim() };
        });
      }
    }
  },

  /** Refers to a target of a kind; what it says is one of `c_oKweDocumentRefenceToType`. */
  addReferenceTo(
    kind: ReferenceKind,
    { paragraph, name }: ReferenceTarget,
    shown: number,
    isLink: boolean,
    isAboveBelow: boolean,
    label = '',
  ): void {
    if (name) this.AddRefToBookmark(name, shown, isLink, isAboveBelow);
    if (!paragraph) return;
    if (kind === 'caption') this.AddRefToCaption(label, paragraph, shown, isLink, isAboveBelow);
    else if (kind === 'footnote' || kind === 'endnote')
      this.AddNoteRefToParagraph(paragraph, shown, isLink, isAboveBelow);
    else this.AddRefToParagraph(paragraph, shown, isLink, isAboveBelow);
  },
});
