/*
 * Sets the fields of a horizontal and a vertical ruler so that both describe the same page and the
 * same place in it. The order of calls matters: start gives the page size and a bare frame,
 * showFrame puts both rulers into the paragraph state, and showHeader, showColumns or showTable
 * then refine that state. showMarks fills in the indents and tab stops, which go to the horizontal
 * ruler alone.
 */
import { tab_Left } from '../../base/codes/textFormatting.ts';
import type { CColumnsMarkup } from '../../graphics/CColumnsMarkup.ts';
import type { CTableMarkup } from '../../graphics/CTableMarkup.ts';
import { CHorRuler } from './CHorRuler.ts';
import { CVerRuler } from './CVerRuler.ts';
import type { RulerOwner } from './Ruler.ts';
import {
  type DocumentUnits,
  RULER_OBJECT_TYPE_COLUMNS,
  RULER_OBJECT_TYPE_FOOTER,
  RULER_OBJECT_TYPE_HEADER,
  RULER_OBJECT_TYPE_PARAGRAPH,
  RULER_OBJECT_TYPE_TABLE,
} from './rulerCodes.ts';

/** Where text stands on its page. */
export interface RulerFrame {
  readonly L: number;
  readonly T: number;
  readonly R: number;
  readonly B: number;
}

/** What the ruler shows of the paragraph with the cursor. */
export interface RulerMarks {
  readonly indents: Parameters<CHorRuler['UpdateParaInd']>[0];
  readonly isRtl: boolean;
  /** Undefined where the selected paragraphs have different ones. */
  readonly tabs:
    | readonly {
        readonly Value?: number | undefined;
        readonly Pos?: number | undefined;
        readonly Leader?: number | undefined;
      }[]
    | undefined;
  readonly DefaultTab: number;
}

/** What both rulers are told of the page, and of the place with the cursor. */
export class RulerPair {
  readonly m_oHorRuler: CHorRuler;
  readonly m_oVerRuler: CVerRuler;
  /** The page that they belong to: the one with the cursor. */
  page = 0;

  constructor(owner: RulerOwner) {
    this.m_oHorRuler = new CHorRuler(owner);
    this.m_oVerRuler = new CVerRuler(owner);
  }

  get isBusy(): boolean {
    return this.m_oHorRuler.isBusy || this.m_oVerRuler.isBusy;
  }

  setUnits(units: DocumentUnits): void {
    this.m_oHorRuler.Units = this.m_oVerRuler.Units = units;
  }

  /** A page, and nothing yet of what is on it. */
  start(page: number, width: number, height: number): void {
    this.page = page;
    for (const ruler of [this.m_oHorRuler, this.m_oVerRuler]) {
      Object.assign(ruler.m_oPage, { width_mm: width, height_mm: height });
    }
    // The frame is the whole page, so the margins lie on its edges and are marked as not movable
    // until showFrame is called with others.
    this.showFrame({ L: 0, T: 0, R: width, B: height }, false);
  }

  showFrame({ L, T, R, B }: RulerFrame, isCanMoveMargins: boolean): void {
    const { m_oHorRuler: horizontal, m_oVerRuler: vertical } = this;
    for (const ruler of [horizontal, vertical]) {
      // This undoes what an earlier table, header or set of columns left behind; showHeader and
      // showColumns count on it, as they don't clear the table markup themselves.
      ruler.CurrentObjectType = RULER_OBJECT_TYPE_PARAGRAPH;
      ruler.IsCanMoveMargins = isCanMoveMargins;
      ruler.m_oTableMarkup = null;
    }
    horizontal.m_oColumnMarkup = null;
    Object.assign(horizontal, { m_dMarginLeft: L, m_dMarginRight: R });
    Object.assign(vertical, { m_dMarginTop: T, m_dMarginBottom: B });
  }

  /**
   * The horizontal ruler keeps the state that showFrame gave it, since the edges of a header or
   * footer lie along the vertical one.
   */
  showHeader(isHeader: boolean, top: number, bottom: number): void {
    const { m_oVerRuler: vertical } = this;
    vertical.CurrentObjectType = isHeader ? RULER_OBJECT_TYPE_HEADER : RULER_OBJECT_TYPE_FOOTER;
    Object.assign(vertical, { header_top: top, header_bottom: bottom });
  }

  showColumns(markup: CColumnsMarkup): void {
    const { m_oHorRuler: horizontal } = this;
    horizontal.CurrentObjectType = RULER_OBJECT_TYPE_COLUMNS;
    horizontal.m_oColumnMarkup = markup;
    horizontal.CalculateMargins();
  }

  showTable(given: CTableMarkup): void {
    const markup = given.CreateDublicate();
    markup.CorrectFrom();
    const { m_oHorRuler: horizontal, m_oVerRuler: vertical } = this;
    for (const ruler of [horizontal, vertical]) {
      ruler.CurrentObjectType = RULER_OBJECT_TYPE_TABLE;
      ruler.IsCanMoveMargins = true;
      // Both rulers hold the same object, so a change made to it through one is seen by the other.
      ruler.m_oTableMarkup = markup;
    }
    horizontal.m_oColumnMarkup = null;
    horizontal.CalculateMargins();
  }

  showMarks(marks: RulerMarks | null): void {
    const { m_oHorRuler: ruler } = this;
    ruler.hasMarks = marks !== null;
    ruler.UpdateParaInd(marks?.indents, marks?.isRtl);
    // An empty list means that there are no tab stops; marks whose list is undefined count as
    // mixed.
    ruler.areTabsMixed = marks !== null && !marks.tabs;
    ruler.m_arrTabs = (marks?.tabs ?? []).map(({ Value = tab_Left, Pos = 0, Leader = 0 }) => ({
      type: Value,
      pos: Pos,
      leader: Leader,
    }));
    ruler.CorrectTabs();
    // Without marks the step is 0, and paintDefaultTabs draws nothing for a step below 1.
    ruler.m_dDefaultTab = marks?.DefaultTab ?? 0;
  }
}
