import {
  historydescription_Document_ReplaceAll,
  historydescription_Document_ReplaceSingle,
} from '../../common/base/codes/historyDescriptions.ts';
import { changestype_Paragraph_Content } from '../../common/base/codes/lockChecks.ts';
import { search_Common, search_Endnote, search_Footnote } from '../../common/base/codes/searchKinds.ts';
import { CollaborativeEditing, editor } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CSearchSettings } from '../../common/search/CSearchSettings.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { CCommentData } from '../annotations/CCommentData.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CDocumentSearch } from '../search/CDocumentSearch.ts';
import type { CDocument } from './CDocument.ts';
import { isElementKept } from './forms/findControl.ts';

/** Search and replace in all texts of the document. */
export const documentSearch = methodsOf<CDocument>()({
  Search(settings: CSearchSettings, isDrawing = true): CDocumentSearch {
    const { SearchEngine: engine } = this;
    if (engine.Compare(settings)) return engine;
    engine.Clear();
    engine.Set(settings);
    this.mainText('findText', engine, search_Common);
    this.SectionsInfo.Search(engine);
    const footnotes = this.Footnotes.getList();
    engine.SetFootnotes(footnotes);
    for (const note of footnotes) note.findText(engine, search_Footnote);
    const endnotes = this.Endnotes.getList();
    engine.SetEndnotes(endnotes);
    for (const note of endnotes) note.findText(engine, search_Endnote);
    if (isDrawing) this.Redraw(-1, -1);
    return engine;
  },

  getCommentsData(): CCommentData[] {
    return Object.values(this.Comments.GetAllComments()).map((comment) => comment.GetData());
  },

  /** The drawings that may have words of their own: people who can't see them hear these. */
  getDescribedDrawings(): CGraphicObjectBase[] {
    return this.GetAllDrawingObjects().flatMap(({ GraphicObj }) => (GraphicObj ? [GraphicObj] : []));
  },

  /** The text has changed: what was found may stand elsewhere, or nowhere. */
  dropSearchResults(): void {
    const { SearchEngine: engine } = this;
    if (!engine.Text || !engine.ClearOnRecalc) return;
    engine.Clear();
    editor?.sendEvent('kwe_onSearchEnd');
  },

  /** Ends a search: nothing is marked any more. */
  ClearSearch(): void {
    if (!this.SearchEngine.Text) return;
    this.SearchEngine.Clear();
    this.SearchEngine.Selection = false;
    this.Redraw(-1, -1);
  },

  /** The result behind the cursor, or before it; at the selection, too, if that counts. After the last one comes the first. */
  GetSearchElementId(isNext: boolean, isWithSelection = false): string | null {
    const { SearchEngine: engine } = this;
    engine.SetDirection(isNext);
    const paragraphs = [...engine.GetElementsMap()];
    if (paragraphs.length === 0) return null;
    if (!isNext) paragraphs.reverse();
    const current = this.GetCurrentParagraph(false, null, {
      [isNext && !isWithSelection ? 'LastInSelection' : 'FirstInSelection']: true,
    });
    const start = current ? this.firstAround(paragraphs, current, isNext) : 0;
    const own = paragraphs[start] === current ? current.GetSearchElementId(isNext, true, isWithSelection) : null;
    if (own) return own;
    const next = paragraphs[start] === current ? start + 1 : start;
    return paragraphs[next % paragraphs.length]!.GetSearchElementId(isNext, false);
  },

  /** The first of the paragraphs that is the current one, or lies behind it. */
  firstAround(paragraphs: readonly Paragraph[], current: Paragraph, isNext: boolean): number {
    const known = paragraphs.indexOf(current);
    if (known >= 0) return known;
    const order = this.getTargetContent().getSearchedParagraphs();
    const at = Math.max(0, order.indexOf(current));
    const behind = new Set(isNext ? order.slice(at) : order.slice(0, at));
    return Math.max(
      0,
      paragraphs.findIndex((paragraph) => behind.has(paragraph)),
    );
  },

  SelectSearchElement(id: string): void {
    this.SearchEngine.Select(id);
    this.UpdateSelection();
    this.UpdateInterface();
    this.private_UpdateCursorXY(true, true);
    this.ScrollToTarget();
  },

  /** What somebody else holds keeps its text: the other places can be replaced all the same. */
  getFreeResults(): string[] {
    const held = new Set([...(CollaborativeEditing?.heldByOthers?.().values() ?? [])].flat());
    const { SearchEngine: engine } = this;
    const isHeld = (id: string): boolean => engine.partsOf(id).some(({ paragraph }) => held.has(paragraph.Id));
    return Object.keys(engine.Elements).filter((id) => !isHeld(id));
  },

  /** The paragraph of a result, or the parts of it that the result lies in, where a closed document is open there. */
  findOpenElements(id: string): readonly object[] | null {
    const parts = this.SearchEngine.partsOf(id);
    if (parts.length === 0) return null;
    const runs = parts.flatMap(({ paragraph, place: { StartPos, EndPos } }) =>
      [StartPos, EndPos].map((place) => paragraph.GetClassesByPos(place).at(-1)!),
    );
    const isOpen = (Elements: readonly object[]): boolean =>
      this.CanPerformAction(false, changestype_Paragraph_Content, { Elements }) && !Elements.some(isElementKept);
    return [parts.map(({ paragraph }) => paragraph), runs].find(isOpen) ?? null;
  },

  ReplaceSearchElement(text: string, isAll: boolean, id?: string | null, isInterfaceEvent = true): boolean {
    const { SearchEngine: engine } = this;
    const all = engine.Count;
    const free = isAll ? this.getFreeResults() : id ? [id] : [];
    const open = new Map<string, readonly object[]>();
    for (const one of this.CanEdit() ? [] : free) {
      const found = this.findOpenElements(one);
      if (found) open.set(one, found);
    }
    const ids = open.size ? [...open.keys()] : free;
    // What is replaced need not be where the cursor is.
    const elements = new Set(this.CanEdit() ? [] : ids.flatMap((one) => open.get(one) ?? engine.Elements[one] ?? []));
    const description = isAll ? historydescription_Document_ReplaceAll : historydescription_Document_ReplaceSingle;
    let count = 0;
    const replace = (): void => {
      engine.ClearOnRecalc = false;
      for (const one of ids) {
        // Who shows the results hears of the last only: thousands may go at once.
        if (one === ids.at(-1)) engine.SetCurrent(Number(one));
        if (engine.Replace(text, one, false)) count++;
      }
      if (isAll || count) return;
      if (this.isTextLocked() || this.isEdgeLocked()) this.tellLocked();
      else editor?.sendEvent('kwe_onReplaceRefused');
    };
    const options = elements.size ? { elements: [...elements] } : {};
    const data = { searchString: engine.Text, replaceString: text, matchCase: engine.MatchCase };
    if (ids.length) this.keepingDocumentState(() => this.edit(description, replace, data, options));
    engine.ClearOnRecalc = true;
    if (isAll && isInterfaceEvent) editor?.sendEvent('kwe_onReplaceAll', all, count);
    return count > 0;
  },
});
