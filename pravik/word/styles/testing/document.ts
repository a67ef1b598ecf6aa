// A document for the tests of styles and lists: it has both, and paragraphs that note what they are told.

import { g_oIdCounter, resetIds, setEditor, setHistory } from '../../../common/base/globals.ts';
import type { EditorApi } from '../../../common/base/services.ts';
import type { NumPr } from '../../../common/formatting/paragraph/NumPr.ts';
import { CHistory } from '../../../common/history/CHistory.ts';
import type { ParagraphSelector } from '../../../common/history/layout/RecalcData.ts';
import { CNumbering } from '../../numbering/CNumbering.ts';
import { CStyles } from '../CStyles.ts';

/**
 * Does no layout: it writes down in `calls`, in order, what it was told, for a test to compare.
 */
export class TestParagraph {
  Pr: { PStyle?: string | undefined; NumPr?: NumPr | undefined };
  calls: string[] = [];

  constructor(Pr: TestParagraph['Pr'] = {}) {
    this.Pr = Pr;
  }

  /**
   * Must stand above the fields that use it, as fields are set in the order they are written. The
   * inner arrow function keeps `this`, so a noted method also works when it is passed around on
   * its own.
   */
  private note = (name: string) => (): void => {
    this.calls.push(name);
  };

  Refresh_RecalcData = this.note('layout');
  Recalc_CompiledPr = this.note('compile');
  /**
   * Both spellings leave the same word in `calls`, so a test can't tell which was used.
   */
  RecalcCompiledPr = this.note('compile');
  Recalc_RunsCompiledPr = this.note('runs');
  CheckRunContent = (): boolean => false;

  Style_Remove(): void {
    this.Pr.PStyle = undefined;
  }

  SetPStyle(id: string): void {
    this.Pr.PStyle = id;
  }
}

export function openTestDocument(isWithStyles = true) {
  resetIds();
  // Every co-author's side gives what is opened the same ids.
  g_oIdCounter.Set_Load(true);
  // Becomes the global history only further down, so what is done while the sheet and the
  // numbering are built doesn't go into it.
  const history = new CHistory();
  const styles = new CStyles(isWithStyles);
  g_oIdCounter.Set_Load(false);
  const numbering = new CNumbering();
  // The document hands out this very array, so paragraphs that a test pushes into it are found at
  // once.
  const paragraphs: TestParagraph[] = [];
  const document = {
    changedStyles: [] as string[],
    IsDocumentEditor: () => true,
    GetStyles: () => styles,
    GetNumbering: () => numbering,
    GetTheme: () => null,
    GetColorMap: () => null,
    GetAllParagraphs: (_selector: ParagraphSelector) => paragraphs,
    getParagraphsOfAllTexts: (_selector: ParagraphSelector) => paragraphs,
    // A paragraph without a `PStyle` is never found, not even when the default style is asked for.
    GetAllParagraphsByStyle: (ids: readonly string[]) =>
      paragraphs.filter(({ Pr }) => Pr.PStyle && ids.includes(Pr.PStyle)),
    // Takes one `NumPr` or several. One without a `Lvl` matches the whole list, while a `Lvl` of 0
    // matches the first level alone.
    GetAllParagraphsByNumbering: (asked: NumPr | readonly NumPr[]) =>
      paragraphs.filter(({ Pr: { NumPr: own } }) =>
        [asked].flat().some(({ NumId, Lvl }) => own?.NumId === NumId && (Lvl === undefined || Lvl === own?.Lvl)),
      ),
    GetAllTables: () => [],
    Add_ChangedStyle(ids: string | readonly string[]) {
      document.changedStyles.push(...[ids].flat());
    },
    UpdateStylePanel() {},
    TurnOffHistory: () => history.TurnOff(),
    TurnOnHistory: () => history.TurnOn(),
  };
  styles.LogicDocument = document;
  setHistory(history);
  // Only the path to the document is there, hence the cast; code that asks the editor for more
  // will not find it.
  setEditor({ WordControl: { m_oLogicDocument: document } } as unknown as EditorApi);
  history.Create_NewPoint(0);
  return { history, styles, numbering, paragraphs, document };
}

/**
 * Leaves no document or history behind for the next test. The ids are reset on opening, not here.
 */
export function closeTestDocument(): void {
  setEditor(null);
  setHistory(null);
}
