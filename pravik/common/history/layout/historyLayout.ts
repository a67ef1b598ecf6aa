import {
  historyitem_recalctype_Drawing,
  historyitem_recalctype_Flow,
  historyitem_recalctype_FromStart,
  historyitem_recalctype_HdrFtr,
  historyitem_recalctype_Inline,
  historyitem_recalctype_NotesEnd,
} from '../../base/codes/historyItems.ts';
import { g_oTableId } from '../../base/globals.ts';
import { methodsOf } from '../../base/methods.ts';
import type { CHistory } from '../CHistory.ts';
import type { CHistoryItem, CHistoryPoint } from '../CHistoryPoint.ts';
import type { CChangesBase } from '../changes/CChangesBase.ts';
import { type NumberingReference, type ParagraphSelector, RecalcData, type RecalcEntry } from './RecalcData.ts';

const listLevels = 9;

/** What the history asks of a table whose grid may have changed. */
interface LaidOutTable {
  IsUseInDocument(): boolean;
  IsChangedTableGrid(): boolean;
  Refresh_RecalcData2(rowIndex: number, page: number): void;
}

interface LaidOutParagraph {
  Pr?: { PStyle?: string };
  GetNumPr?(): NumberingReference | null | undefined;
  Refresh_RecalcData2?(page: number): void;
}

function addOnce(list: object[], object: object): void {
  if (!list.includes(object)) list.push(object);
}

/** Those that may concern the layout. */
const laidOutChanges = (items: readonly CHistoryItem[]): CChangesBase[] =>
  items.flatMap(({ Data, NeedRecalc }) => (NeedRecalc && Data ? [Data] : []));

export const historyLayout = methodsOf<CHistory>()({
  /**
   * The layout request: a ready one, that of the given changes from the index `first` to `last`, or that of everything
   * recorded since the last layout.
   */
  Get_RecalcData(
    request?: RecalcData | null,
    changes?: readonly CChangesBase[] | null,
    first = 0,
    last = (changes?.length ?? 0) - 1,
  ): RecalcData {
    if (request) {
      this.RecalculateData = request;
    } else if (changes) {
      this.private_ClearRecalcData();
      for (let i = first; i <= last; i++) changes[i]!.RefreshRecalcData();
      this.private_PostProcessingRecalcData();
    } else if (this.Index >= 0 || this.GroupChanges.length > 0) {
      this.private_ClearRecalcData();
      for (const change of this.GroupChanges) change.RefreshRecalcData();
      for (let i = this.RecIndex + 1; i <= this.Index; i++) {
        for (const { Class, Data, NeedRecalc } of this.Points[i]!.Items) {
          if (NeedRecalc && Data) Class?.Refresh_RecalcData?.(Data);
        }
      }
      this.private_PostProcessingRecalcData();
    }
    this.OnEnd_GetRecalcData();
    return this.RecalculateData;
  },

  /** Everything recorded or taken back since the last layout that may concern it. */
  GetRecalculateChanges(): CChangesBase[] {
    const points = this.Points.slice(this.RecIndex + 1, this.Index + 1);
    return [...this.GroupChanges, ...points.flatMap(({ Items }) => laidOutChanges(Items))];
  },

  /** The same of what was recorded since a step had so many items. Steps that others have already go on in a new one. */
  GetChangesSince(step: CHistoryPoint | null, count: number): CChangesBase[] {
    const current = this.GetStep();
    return laidOutChanges(current?.Items.slice(current === step ? count : 0) ?? []);
  },

  /** The request is in the hands of the layout: the next one starts from here. */
  Reset_RecalcIndex(): void {
    this.RecIndex = this.Index;
    this.GroupChanges.length = 0;
  },

  /** A layout of its own kind takes the index before and gives it back after: the next request misses nothing. */
  GetRecalculateIndex(): number {
    return this.RecIndex;
  },

  SetRecalculateIndex(index: number): void {
    this.RecIndex = index;
  },

  /** Asks for the tables and lists that the changes have touched from afar. */
  OnEnd_GetRecalcData(): void {
    const { RecalculateData } = this;
    for (const id of Object.keys(RecalculateData.Tables)) {
      const table = g_oTableId.Get_ById<LaidOutTable>(id);
      if (table?.IsUseInDocument() && table.IsChangedTableGrid()) table.Refresh_RecalcData2(0, 0);
    }
    RecalculateData.Update = false;
    for (const NumId of Object.keys(RecalculateData.NumPr)) {
      RecalculateData.IsListRefreshed = true;
      for (let Lvl = 0; Lvl < listLevels; Lvl++) {
        const paragraphs = this.Document?.GetAllParagraphsByNumbering?.({ NumId, Lvl }) ?? [];
        for (const paragraph of paragraphs as readonly LaidOutParagraph[]) paragraph.Refresh_RecalcData2?.(0);
      }
    }
    RecalculateData.NumPr = {};
    RecalculateData.Update = true;
  },

  Is_LastPointNeedRecalc(): boolean {
    if (!this.Points[this.Index]) return false;
    const { Flow, HdrFtr, Inline, Drawings } = this.Get_RecalcData();
    if (Flow.length > 0 || HdrFtr.length > 0 || Inline.Pos !== -1 || Drawings.All) return true;
    return Object.keys(Drawings.Map).some((id) => g_oTableId.Get_ById(id) !== null);
  },

  /** A request for the given elements alone; the one that is being collected stays as it is. */
  getRecalcDataByElements(elements: readonly object[]): RecalcData {
    const collected = this.RecalculateData;
    this.private_ClearRecalcData();
    for (const element of elements as readonly LaidOutParagraph[]) element.Refresh_RecalcData2?.(0);
    this.private_PostProcessingRecalcData();
    this.OnEnd_GetRecalcData();
    const request = this.RecalculateData;
    this.RecalculateData = collected;
    return request;
  },

  private_ClearRecalcData(): void {
    this.RecalculateData = new RecalcData();
  },

  /** The list of paragraphs holds only while the changes are asked: later commands add and remove some. */
  private_PostProcessingRecalcData(): void {
    this.RecalculateData.AllParagraphs = null;
  },

  RecalcData_Add(entry: RecalcEntry): void {
    const data = this.RecalculateData;
    switch (entry.Type) {
      case historyitem_recalctype_Inline: {
        const { Inline } = data;
        const { Pos, PageNum } = entry.Data;
        const isEarlier = Inline.Pos === -1 || Pos < Inline.Pos || (Pos === Inline.Pos && PageNum < Inline.PageNum);
        if (isEarlier) data.Inline = { Pos, PageNum };
        data.LastPos = Math.max(data.LastPos, Pos);
        break;
      }
      case historyitem_recalctype_FromStart:
        data.Inline = { Pos: 0, PageNum: 0 };
        data.ResetCache = true;
        break;
      case historyitem_recalctype_NotesEnd:
        data.NotesEndPage = data.NotesEnd ? Math.min(data.NotesEndPage, entry.PageNum) : entry.PageNum;
        data.NotesEnd = true;
        break;
      case historyitem_recalctype_Flow:
        addOnce(data.Flow, entry.Data);
        break;
      case historyitem_recalctype_HdrFtr:
        addOnce(data.HdrFtr, entry.Data);
        break;
      case historyitem_recalctype_Drawing: {
        const { Drawings } = data;
        if (entry.All) Drawings.All = true;
        if (entry.Object) Drawings.Map[entry.Object.Get_Id()] = entry.Object;
        if (entry.ThemeInfo) Drawings.ThemeInfo = entry.ThemeInfo;
        if (entry.SlideMinIdx !== undefined) {
          Drawings.SlideMinIdx = Math.min(Drawings.SlideMinIdx ?? entry.SlideMinIdx, entry.SlideMinIdx);
        }
        break;
      }
    }
  },

  Add_RecalcNumPr(numPr: NumberingReference): void {
    if (this.RecalculateData.Update && numPr?.NumId) this.RecalculateData.NumPr[numPr.NumId] = true;
  },

  Add_RecalcTableGrid(tableId: string): void {
    if (this.RecalculateData.Update) this.RecalculateData.Tables[tableId] = true;
  },

  AddLineNumbersToRecalculateData(): void {
    this.RecalculateData.LineNumbers = true;
  },

  /** Notes a changed level of a list; false where it is noted already, so that its paragraphs are refreshed once. */
  AddChangedNumberingToRecalculateData(numId: string, level: number, num: object): boolean {
    if (!this.Document?.IsDocumentEditor?.()) return false;
    const levels = (this.RecalculateData.ChangedNums[numId] ??= {});
    if (levels[level] === num) return false;
    levels[level] = num;
    return true;
  },

  GetAllParagraphsForRecalcData(selector?: ParagraphSelector): readonly object[] {
    const { RecalculateData } = this;
    RecalculateData.AllParagraphs ??= this.Document?.GetAllParagraphs?.({ All: true }) ?? [];
    const paragraphs = RecalculateData.AllParagraphs as readonly LaidOutParagraph[];
    if (!selector || selector.All) return paragraphs;
    if (selector.Style) {
      const styles = new Set(selector.StylesId);
      return paragraphs.filter(({ Pr }) => Pr?.PStyle !== undefined && styles.has(Pr.PStyle));
    }
    if (selector.Numbering && selector.NumPr) {
      const { NumId, Lvl } = selector.NumPr;
      return paragraphs.filter((paragraph) => {
        const numPr = paragraph.GetNumPr?.();
        return numPr?.NumId === NumId && (Lvl === undefined || Lvl === null || numPr?.Lvl === Lvl);
      });
    }
    return [];
  },
});
