/*
 * Edits the tab stops of paragraphs through a list, a row of fields and three buttons. Selecting a
 * row loads its stop into the fields, and the set button writes the fields back, over the stop at
 * that position or as a new one. Two flags hold what the list alone can't tell: that the fields
 * hold something not yet set, and that the list was emptied with the button that removes all.
 * takeChanges comes at the end: it sets what is pending, compares the list with the stops given at
 * the start, and gives a record only if they differ.
 */
import {
  c_oKweTabLeader,
  tab_Center,
  tab_Decimal,
  tab_Left,
  tab_Right,
} from '#pravik/common/base/codes/textFormatting.ts';
import { kwe_CParagraphTabs, type TabStop } from '#pravik/word/interface/paragraphRecords.ts';
import { Button } from '../../../../../common/main/lib/component/Button.ts';
import { ComboBox } from '../../../../../common/main/lib/component/fields/ComboBox.ts';
import type { MetricSpinner } from '../../../../../common/main/lib/component/fields/MetricSpinner.ts';
import { ListView } from '../../../../../common/main/lib/component/lists/ListView.ts';
import {
  DataViewStore,
  type ItemAttributes,
  type ItemRecord,
} from '../../../../../common/main/lib/component/stores.ts';
import { html, type Markup } from '../../../../../common/main/lib/core/markup.ts';
import { Metric } from '../../../../../common/main/lib/util/Metric.ts';
import { paragraphTexts as t } from './texts.ts';

/** Stops that are nearer than this are one, in any unit. */
const sameStop = 0.001;

/**
 * The constructor below asks place for tab-align, tab-leader, tab-leader-row, tab-buttons and
 * tab-list, so these class names must match its calls. It leaves tab-position alone, since the
 * spinner for it is handed over ready-made as numTab.
 */
export const tabStopsTemplate = (): Markup => html`
  <div class="setting-columns thirds">
    <label class="setting"><span>${t.textTabPosition}</span><span class="tab-position"></span></label>
    <label class="setting"><span>${t.textAlign}</span><span class="tab-align"></span></label>
    <label class="setting tab-leader-row"><span>${t.textLeader}</span><span class="tab-leader"></span></label>
  </div>
  <div class="tab-buttons"></div>
  <div class="tab-list"></div>`;

interface TabStopsOptions {
  place(name: string): HTMLElement;
  /** The stops that all paragraphs have; undefined where they differ. */
  original: kwe_CParagraphTabs | undefined;
  /** Ways to a stop are filled in documents alone. */
  hasLeaders: boolean;
  numTab: MetricSpinner;
}

/**
 * Positions are compared with a tolerance, as they may have gone through a unit conversion: 12.7
 * and 12.7004 are one place, 12.7 and 12.702 are two. Alignment and leader must match exactly.
 */
const isSameStop = (first: TabStop, second: TabStop | undefined): boolean =>
  second !== undefined &&
  Math.abs(first.Pos - second.Pos) < sameStop &&
  first.Value === second.Value &&
  first.Leader === second.Leader;

/** The tab stops of paragraphs: a list, and the fields of the one that is chosen. */
export class TabStops {
  readonly numTab: MetricSpinner;
  readonly cmbAlign: ComboBox;
  readonly cmbLeader: ComboBox;
  readonly tabList: ListView;
  readonly btnAdd: Button;
  readonly btnRemove: Button;
  readonly btnRemoveAll: Button;
  readonly _arrKeyTabAlign: Readonly<Record<number, string>> = {
    [tab_Left]: t.textTabLeft,
    [tab_Center]: t.textTabCenter,
    [tab_Right]: t.textTabRight,
    [tab_Decimal]: t.textTabDecimal,
  };
  private readonly leaders: Readonly<Record<number, string>> = {
    [c_oKweTabLeader.None]: t.textNoneSpecial,
    [c_oKweTabLeader.Dot]: '. . . . . .',
    [c_oKweTabLeader.Hyphen]: '- - - - - -',
    [c_oKweTabLeader.Underscore]: '_ _ _ _ _ _',
    [c_oKweTabLeader.MiddleDot]: '· · · · · ·',
  };
  /** The list was emptied: then it takes the place of all stops, also of those that only some paragraphs have. */
  private isCleared = false;
  /** The fields hold a stop that wasn't set yet. */
  private isPending = false;
  /**
   * Undefined means that the paragraphs differ, and an empty array that they agree on having no
   * stops. updateButtons and takeChanges treat the two differently, so don't merge them.
   */
  private readonly original: readonly TabStop[] | undefined;

  constructor({ place, original, hasLeaders, numTab }: TabStopsOptions) {
    this.original = original?.Tabs;
    this.numTab = numTab;
    const combo = (name: string, ariaLabel: string, entries: Readonly<Record<number, string>>): ComboBox => {
      // Object keys come back as strings, so they are made numbers again to match the codes that
      // setValue gets. Integer keys are listed in ascending order, so the codes and not the order
      // of writing decide how the entries follow each other.
      const data = Object.entries(entries).map(([value, displayValue]) => ({ value: Number(value), displayValue }));
      return new ComboBox({ el: place(name), ariaLabel, editable: false, data });
    };
    this.cmbAlign = combo('tab-align', t.textAlign, this._arrKeyTabAlign);
    this.cmbAlign.setValue(tab_Left);
    this.cmbLeader = combo('tab-leader', t.textLeader, this.leaders);
    this.cmbLeader.setValue(c_oKweTabLeader.None);
    // Only the row is hidden. The leader field still exists and holds None, so addTab can read it
    // either way.
    place('tab-leader-row').hidden = !hasLeaders;
    this.tabList = new ListView({
      el: place('tab-list'),
      ariaLabel: t.strTabs,
      emptyText: original ? t.noTabs : t.textTabsDiffer,
      store: new DataViewStore(this.original?.map((stop) => this.recordOf(stop)) ?? []),
      itemTemplate: ({ value, displayTabAlign, leader }) =>
        html`<span>${value}</span><span>${displayTabAlign}</span><span>${leader ? this.leaders[Number(leader)] : ''}</span>`,
    });
    this.tabList.on('item:select', (list: ListView, view: unknown, record: ItemRecord) =>
      this.onSelectTab(list, view, record),
    );
    const button = (caption: string, onClick: () => void): Button => {
      const made = new Button({
        parentEl: place('tab-buttons'),
        cls: 'btn-text-default',
        caption,
        canFocused: true,
      });
      made.on('click', onClick);
      return made;
    };
    numTab.on('change', () => {
      this.isPending = true;
    });
    // How a stop is filled and aligned says nothing without a place.
    for (const combo of [this.cmbAlign, this.cmbLeader])
      combo.on('selected', () => {
        // A position that is already pending stays so; otherwise a new alignment or leader counts
        // only while a row is selected.
        this.isPending ||= Boolean(this.tabList.getSelectedRec());
      });
    this.btnAdd = button(t.textSet, () => this.addTab());
    this.btnRemove = button(t.textRemove, () => this.removeTab());
    this.btnRemoveAll = button(t.textRemoveAll, () => this.removeAll());
    this.updateButtons();
  }

  /**
   * A record holds the position twice: tabPos in the current unit, for showing and comparing, and
   * exact in millimetres, for writing back. With centimetres as the unit, a Pos of 12.7 is shown
   * as 1.27 while exact stays 12.7.
   */
  private recordOf({ Pos, Value, Leader }: TabStop): Partial<ItemAttributes> {
    const tabPos = Metric.fnRecalcFromMM(Pos);
    return {
      tabPos,
      value: `${tabPos} ${Metric.getCurrentMetricName()}`,
      tabAlign: Value,
      displayTabAlign: this._arrKeyTabAlign[Value] ?? t.textTabOther,
      leader: Leader,
      // What the field rounds must not move a stop that nobody touches.
      exact: Pos,
    };
  }

  private updateButtons(): void {
    const { length } = this.tabList.store;
    this.btnRemove.setDisabled(!this.tabList.getSelectedRec());
    // With an empty list the button stays usable if the paragraphs differ, because they may have
    // stops that the list can't show, and emptying it is the way to drop those.
    this.btnRemoveAll.setDisabled(length === 0 && this.original !== undefined);
  }

  /** Adds a stop, or changes the one at its place. */
  addTab(): void {
    // Cleared before the check for an empty field, so a position that was deleted again is dropped
    // and not set later by takeChanges.
    this.isPending = false;
    const tabPos = this.numTab.getNumberValue();
    if (tabPos === null) return;
    const { store } = this.tabList;
    // Compares in the unit on show and not in millimetres, so a stop is found again by the number
    // that the user sees.
    const near = (record: ItemRecord): boolean => Math.abs(Number(record.get('tabPos')) - tabPos) < sameStop;
    const known = store.models.find(near);
    const made = this.recordOf({
      Pos: known ? Number(known.get('exact')) : Metric.fnRecalcToMM(tabPos),
      // Bars, which nobody can choose here, stay what they are.
      Value: Number(this.cmbAlign.getValue() ?? known?.get('tabAlign') ?? tab_Left),
      Leader: Number(this.cmbLeader.getValue()),
    });
    // A known stop is overwritten where it stands. Its exact position was taken over above, so a
    // new alignment doesn't shift it.
    if (known) for (const [name, value] of Object.entries(made)) known.set(name, value);
    else {
      // Keeps the list in order of position: with stops at 1, 3 and 5, a new one at 4 finds index
      // 2 and goes before 5. If no stop lies behind it, findIndex gives -1 and the stop goes to
      // the end.
      const behind = store.models.findIndex((record) => Number(record.get('tabPos')) > tabPos);
      store.add(made, behind < 0 ? {} : { at: behind });
    }
    // Looked up again because a new stop was handed over as plain attributes, while the list
    // selects records of its store.
    const record = store.models.find(near);
    this.tabList.selectRecord(record);
    this.tabList.scrollToRecord(record);
    this.updateButtons();
  }

  private removeTab(): void {
    const record = this.tabList.getSelectedRec();
    if (!record) return;
    this.isPending = false;
    const { store } = this.tabList;
    // The index must be read before the record leaves the store. The stop that moves up into its
    // place is selected next; if the last of three goes, index 2 is cut to 1, the new last one.
    const index = store.indexOf(record);
    store.remove(record);
    this.tabList.selectRecord(store.at(Math.min(index, store.length - 1)));
    this.updateButtons();
  }

  private removeAll(): void {
    this.tabList.store.reset([]);
    // Nothing sets this back, so stops added afterwards still replace the old ones instead of
    // joining them.
    this.isCleared = true;
    this.isPending = false;
    this.updateButtons();
  }

  onSelectTab(_listView: ListView, _itemView: unknown, record: ItemRecord | null | undefined): void {
    // A record that reports its own deselection must not fill the fields.
    if (!record || record.get('selected') === false) return;
    // Choosing a row gives up what was typed but not set, since the fields are about to show
    // another stop.
    this.isPending = false;
    this.numTab.setValue(Number(record.get('tabPos')), true);
    this.cmbAlign.setValue(record.get('tabAlign'), '');
    this.cmbLeader.setValue(record.get('leader'));
    this.updateButtons();
  }

  /** What was changed: the list counts as a whole, with what still stands in the fields. */
  takeChanges(): kwe_CParagraphTabs | undefined {
    // A stop that was typed but never set with the button still counts.
    if (this.isPending) this.addTab();
    const stops = this.tabList.store.models.map(
      (record): TabStop => ({
        Pos: Number(record.get('exact')),
        Value: Number(record.get('tabAlign')),
        Leader: Number(record.get('leader')),
      }),
    );
    const { original } = this;
    // Stops are compared pairwise by index, after the lengths, so a different order counts as a
    // change. Where the paragraphs differ there is nothing to compare with, and an empty list that
    // wasn't cleared means no change.
    const isSame = original
      ? stops.length === original.length && stops.every((stop, index) => isSameStop(stop, original[index]))
      : !stops.length && !this.isCleared;
    if (isSame) return undefined;
    const result = new kwe_CParagraphTabs();
    result.put_Tabs(stops);
    // True only where the paragraphs differ and the list wasn't cleared: the stops then come on
    // top of those that the list couldn't show. One new stop gives true; the same stop after
    // removing all gives false.
    result.put_IsAdded(original === undefined && !this.isCleared);
    return result;
  }
}
