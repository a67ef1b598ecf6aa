/*
 * Builds the menu for guides and the grid, in which each command is a function kept as the value
 * of its entry. A click runs nothing on the presentation by itself: the function goes to the `run`
 * that the owner passed in, and the owner supplies the api. State goes the other way just before
 * the menu is shown, when checks, the disabled entry and the list of spacings are read anew from
 * the presentation.
 */
import type { kwe_slides_api } from '#pravik/slide/api/kwe_slides_api.ts';
import { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import { MenuItem, type MenuItemOptions } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { Metric } from '../../../../common/main/lib/util/Metric.ts';

export const guideTexts = texts('PE.Views.Guides', {
  capGuides: 'Guides and Grid',
  tipGuides: 'Lines that drawings are put in order with',
  textShowGuides: 'Show guides',
  textAddAcross: 'Add horizontal guide',
  textAddDown: 'Add vertical guide',
  textRemoveGuides: 'Remove all guides',
  textShowGrid: 'Show grid',
  textSnapToGrid: 'Snap to grid',
  textSpacing: 'Grid spacing',
});
const t = guideTexts;

type Command = (api: kwe_slides_api) => void;

/** In millimetres. */
const spacings = [1, 2, 2.5, 5, 10, 20];
/**
 * Kept in millimetres like the list above, since spacings are compared and set in that unit: 1/8
 * inch is 3.175, a whole inch 25.4.
 */
const inchSpacings = [1 / 24, 1 / 16, 1 / 12, 1 / 8, 1 / 4, 1 / 2, 1].map((inches) => inches * 25.4);
/** Lengths in files are whole numbers of small units. */
const same = 0.01;

/** What people do with guides and the grid: on the ribbon, and in the menu of a slide. */
export class GuideMenu extends Menu {
  readonly #showGuides: MenuItem;
  readonly #removeGuides: MenuItem;
  readonly #showGrid: MenuItem;
  readonly #snapToGrid: MenuItem;
  readonly #spacings: Menu;

  /**
   * `getApi` is asked at each showing and may give null; the menu then stays as it was last
   * filled.
   */
  constructor(run: (command: Command) => void, getApi: () => kwe_slides_api | null, options: object = {}) {
    const item = (caption: string, value: Command): MenuItemOptions => ({ caption, value });
    const toggle = (caption: string, command: Command): MenuItem =>
      new MenuItem({ ...item(caption, command), checkable: true });
    const showGuides = toggle(t.textShowGuides, ({ presentation: slides }) =>
      slides?.setGuidesShown(!slides.isShowingGuides()),
    );
    const showGrid = toggle(t.textShowGrid, ({ presentation: slides }) => slides?.setGridShown(!slides.isGridShown));
    const snapToGrid = toggle(t.textSnapToGrid, ({ presentation: slides }) =>
      slides?.setSnappingToGrid(!slides.isSnappingToGrid()),
    );
    const removeGuides = new MenuItem(item(t.textRemoveGuides, ({ presentation }) => presentation?.changeGuides([])));
    const spacing = new Menu({ menuAlign: 'tl-tr' });
    super({
      ...options,
      items: [
        showGuides,
        item(t.textAddAcross, ({ presentation }) => presentation?.addGuide(true)),
        item(t.textAddDown, ({ presentation }) => presentation?.addGuide(false)),
        removeGuides,
        { caption: '--' },
        showGrid,
        snapToGrid,
        { caption: t.textSpacing, menu: spacing },
      ],
    });
    // The items had to be made before `super`, where `this` can't be used yet, so they are put
    // into the fields only now.
    this.#showGuides = showGuides;
    this.#removeGuides = removeGuides;
    this.#showGrid = showGrid;
    this.#snapToGrid = snapToGrid;
    this.#spacings = spacing;
    // The spacings are a menu of their own, so both get the listener. The divider and the entry
    // that opens the spacings hold no function and are passed over by the check of the type.
    for (const menu of [this, spacing])
      menu.on('item:click', (_menu: Menu, { value }: MenuItem) => {
        if (typeof value === 'function') run(value as Command);
      });
    this.on('show:before', () => this.#update(getApi()));
  }

  #update(api: kwe_slides_api | null): void {
    const slides = api?.presentation;
    if (!slides) return;
    this.#showGuides.setChecked(slides.isShowingGuides(), true);
    this.#removeGuides.setDisabled(!slides.getGuides().length);
    this.#showGrid.setChecked(slides.isGridShown, true);
    this.#snapToGrid.setChecked(slides.isSnappingToGrid(), true);
    this.#fillSpacings(slides.getGridSpacingMM());
  }

  #fillSpacings(current: number): void {
    const { getCurrentMetric, c_MetricUnits } = Metric;
    // Centimetres get the round millimetre steps, any other unit the shares of an inch. `call` is
    // needed because the method was taken off its object and would lose `this`.
    const usual = getCurrentMetric.call(Metric) === c_MetricUnits.cm ? spacings : inchSpacings;
    const isCurrent = (spacing: number): boolean => Math.abs(spacing - current) < same;
    // A spacing from a file that is not in the list is put in at its place, so that one entry is
    // always checked: 3 mm gives 1, 2, 2.5, 3, 5, 10, 20. A difference below 0.01 counts as equal,
    // so 3.17 is taken for 3.175.
    const offered = usual.some(isCurrent) ? usual : [...usual, current].sort((first, second) => first - second);
    this.#spacings.removeAll();
    // `Number` drops the zeros that `toFixed` leaves, so "0.250" is shown as 0.25. The command
    // still sets millimetres, whatever unit the caption has.
    for (const spacing of offered)
      this.#spacings.addItem({
        caption: `${Number(Metric.fnRecalcFromMM(spacing).toFixed(3))} ${Metric.getCurrentMetricName()}`,
        checkable: true,
        checked: isCurrent(spacing),
        value: (({ presentation }) => presentation?.setGridSpacing(spacing)) satisfies Command,
      });
  }
}
