/*
 * Ties the layout tab to the engine in both directions. Menus change the margins, orientation,
 * size and columns of pages, and are marked from the current section each time they open. Spinners
 * change the indents and spaces of paragraphs: each sends a record with just its own length, and
 * the engine's 'kwe_onParaPr' fills them again. Lengths are kept in millimetres and turned into
 * the user's unit only at the fields. The last paragraph record is remembered, so the fields can
 * be drawn again without asking the engine.
 */
import { kwe_CParagraphInd, kwe_CParagraphProperty } from '#pravik/word/interface/paragraphRecords.ts';
import type { MetricSpinner } from '../../../../common/main/lib/component/fields/MetricSpinner.ts';
import type { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import type { MenuItem } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { Metric } from '../../../../common/main/lib/util/Metric.ts';
import type { TextEditorApi } from '../engine.ts';
import type { Toolbar } from '../view/Toolbar.ts';
import { columnCounts, orientations, pageMargins, pageSizes } from '../view/toolbar/pageChoices.ts';

declare module '../../../../common/main/lib/core/Application.ts' {
  interface ApplicationControllers {
    PageLayout: PageLayout;
  }
}

/**
 * Writes one length into an otherwise fresh record, which `applyLength` then applies.
 */
type FillLength = (record: kwe_CParagraphProperty, millimetres: number) => void;
type LayoutMenu = 'btnPageMargins' | 'btnPageOrient' | 'btnPageSize' | 'btnColumns';

/** Sizes that differ by less are the same, in millimetres. */
const sameSize = 1;

/** The layout tab: pages, and the indents and spaces of paragraphs. */
export class PageLayout extends Controller {
  api: TextEditorApi | null = null;
  toolbar!: Toolbar;
  /** Of the selected paragraphs, as far as they agree; negative for a first line that hangs out. */
  readonly _state = { FirstLine: undefined as number | undefined };
  /**
   * The engine's latest record. Fields return to it when they are emptied or when the unit
   * changes; it is null until the first report.
   */
  #shown: kwe_CParagraphProperty | null = null;

  override onLaunch(): void {
    this.toolbar = this.getApplication().getController('Toolbar')!.toolbar;
    const { indentleft, indentright, spacebefore, spaceafter } = this.toolbar.spinners;
    indentleft.on('change', (field: MetricSpinner, newValue: string, oldValue: string) =>
      this.onNumIndentsLeftChange(field, newValue, oldValue),
    );
    const change = (field: MetricSpinner, fill: FillLength): void =>
      field.on('change', () => this.applyLength(field, fill));
    change(indentright, (record, millimetres) => {
      // The indent record has to be put in before it is fetched, since the next line relies on it
      // being there.
      record.put_Ind(new kwe_CParagraphInd());
      record.get_Ind()!.put_Right(millimetres);
    });
    change(spacebefore, (record, millimetres) => record.get_Spacing().put_Before(millimetres));
    change(spaceafter, (record, millimetres) => record.get_Spacing().put_After(millimetres));
    // The sides are spread as arguments in the order left, top, right, bottom, the same in which
    // `checkPage` compares them.
    this.onMenu('btnPageMargins', pageMargins.length, (api, index) =>
      api.change_PageMargins(...pageMargins[index]!.sides),
    );
    // The first row is the upright page, as `checkPage` also counts it.
    this.onMenu('btnPageOrient', orientations().length, (api, index) => api.change_PageOrient(index === 0));
    this.onMenu('btnPageSize', pageSizes.length, (api, index) => api.change_DocSize(...pageSizes[index]!.size));
    // Rows count from 0 and columns from 1, so the third row asks for 3 columns.
    this.onMenu('btnColumns', columnCounts().length, (api, index) => api.change_Columns(index + 1));
    NotificationCenter.on('settings:unitschanged', () => {
      this.toolbar.updateMetricUnit();
      // The record is in millimetres, so showing it once more after the unit has changed converts
      // it to the new one.
      if (this.#shown) this.showLengths(this.#shown);
    });
  }

  setApi(api: TextEditorApi): this {
    this.api = api;
    api.kwe_registerCallback('kwe_onParaPr', (record: kwe_CParagraphProperty) => this.showLengths(record));
    return this;
  }

  private apply(command: () => void): void {
    command();
    this.toolbar.complete();
  }

  /** The first rows of a menu are choices; what stands below them, others add. */
  private onMenu(name: LayoutMenu, count: number, choose: (api: TextEditorApi, index: number) => void): void {
    const menu = this.toolbar[name].menu as Menu;
    menu.on('item:click', (_menu: Menu, item: MenuItem) => {
      const index = menu.items.indexOf(item);
      // Rows from `count` on are not choices of this menu and are left to whoever added them.
      if (index < count) this.apply(() => this.api && choose(this.api, index));
    });
    menu.on('show:before', () => this.checkPage());
  }

  /** Marks what holds for the page with the cursor. */
  private checkPage(): void {
    const section = this.api?.kwe_GetSectionProps();
    // With no section to go by, the marks stay as they were.
    if (!section) return;
    // 209.97 and 210 differ by 0.03 and count as the same, 215.9 and 210 do not. A missing value
    // becomes NaN, for which the comparison is false, so a page with an unknown margin matches no
    // row.
    const isSame = (one: readonly number[], other: readonly (number | null | undefined)[]): boolean =>
      one.every((value, index) => Math.abs(value - (other[index] ?? Number.NaN)) < sameSize);
    const [width, height] = [section.get_W() ?? 0, section.get_H() ?? 0];
    const margins = [
      section.get_LeftMargin(),
      section.get_TopMargin(),
      section.get_RightMargin(),
      section.get_BottomMargin(),
    ];
    const columns = this.api?.kwe_GetColumnsProps();
    // The sizes in the menu are compared as upright pages. A page of 297 by 210 is turned to 210
    // by 297 first, so its size is found whichever way it lies.
    const upright = [Math.min(width, height), Math.max(width, height)];
    // The row to mark in each menu; -1, from a search without a match or from columns of unequal
    // width, marks none. If the engine tells nothing of columns, one column is taken and row 0 is
    // marked.
    const places: Record<LayoutMenu, number> = {
      btnPageMargins: pageMargins.findIndex(({ sides }) => isSame(sides, margins)),
      btnPageOrient: width <= height ? 0 : 1,
      btnPageSize: pageSizes.findIndex(({ size }) => isSame(size, upright)),
      btnColumns: columns?.EqualWidth === false ? -1 : (columns?.Num ?? 1) - 1,
    };
    // Goes through all rows, not just the right one, so that the mark of an earlier page is
    // removed.
    for (const [name, place] of Object.entries(places) as [LayoutMenu, number][])
      for (const [index, item] of (this.toolbar[name].menu as Menu).items.entries())
        item.setChecked(index === place, true);
  }

  /** The field shows where the first line begins; a line that hangs out belongs to the indent. */
  onNumIndentsLeftChange(field: MetricSpinner, _newValue?: string, _oldValue?: string, _eOpts?: unknown): void {
    this.applyLength(field, (record, millimetres) => {
      record.put_Ind(new kwe_CParagraphInd());
      record.get_Ind()!.put_Left(millimetres);
      // Marks the length as a start, which fits what `showLengths` puts into this field: `Start`,
      // and not a left indent.
      record.get_Ind()!.put_IsStart(true);
    });
  }

  /** A field that was emptied shows again what holds. */
  private applyLength(field: MetricSpinner, fill: FillLength): void {
    const value = field.getNumberValue();
    // An emptied field is no command: nothing is sent to the engine, and an empty value is not
    // taken for 0.
    if (value === null) {
      if (this.#shown) this.showLengths(this.#shown);
      return;
    }
    // A new record each time, so that only the changed length is filled in. Reusing `#shown` would
    // send along the other values it holds.
    const record = new kwe_CParagraphProperty();
    fill(record, Metric.fnRecalcToMM(value));
    this.apply(() => this.api?.paraApply(record));
  }

  private showLengths(record: kwe_CParagraphProperty): void {
    this.#shown = record;
    const { indentleft, indentright, spacebefore, spaceafter } = this.toolbar.spinners;
    // A record without an indent gives three undefined values, and the two indent fields turn
    // empty.
    const { Start, Right, FirstLine } = record.get_Ind() ?? {};
    this._state.FirstLine = FirstLine;
    const { Before, After } = record.get_Spacing();
    // Undefined leaves the field empty, while 0 is a length and is shown as one.
    const show = (field: MetricSpinner, millimetres: number | undefined): void =>
      field.setValue(millimetres === undefined ? '' : Metric.fnRecalcFromMM(millimetres), true);
    show(indentleft, Start);
    show(indentright, Right);
    show(spacebefore, Before);
    show(spaceafter, After);
  }
}
