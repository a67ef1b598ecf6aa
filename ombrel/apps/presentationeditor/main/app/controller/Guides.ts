/*
 * Offers guides and the grid in a menu, and shows beside the pointer where a dragged guide stands.
 * Commands of the menu pass through one function that skips them in view mode, stores whether the
 * grid is seen and ends the edit. setApi brings the stored grid back and connects the label with
 * the tracking of guides. makeMenu can be called more than once, as the menu of slides has its own
 * copy.
 */
import type { kwe_slides_api } from '#pravik/slide/api/kwe_slides_api.ts';
import { addIcons } from '../../../../common/main/lib/component/icons/sprite.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import { localStorage } from '../../../../common/main/lib/core/localStorage.ts';
import { element, html } from '../../../../common/main/lib/core/markup.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { Metric } from '../../../../common/main/lib/util/Metric.ts';
import { GuideMenu, guideTexts as t } from '../view/guideMenu.ts';

/**
 * Lets getController('Guides') return this type; it has no effect at run time.
 */
declare module '../../../../common/main/lib/core/Application.ts' {
  interface ApplicationControllers {
    Guides: Guides;
  }
}

/** The label stands so far from the pointer, in pixels. */
const gap = 12;

/** Guides and the grid of slides: their menu, and the label that tells where a guide is dragged to. */
export class Guides extends Controller {
  api: kwe_slides_api | null = null;
  readonly #label = element(html`<div class="hover-tip" role="status" hidden></div>`);
  /** Files have no place for whether the grid is seen. */
  readonly #gridKey = `${localStorage.getPrefix()}grid`;

  override onLaunch(): void {
    addIcons({ 'btn-guides': { line: 'M3.5 3.5h13v13h-13z', accent: 'M10 1.5v17M1.5 10h17' } });
    const { toolbar } = this.getApplication().getController('Toolbar')!;
    const menu = this.makeMenu();
    toolbar.addButton('guides', 'btn-guides', t.tipGuides, {
      cls: 'btn-toolbar x-huge icon-top',
      caption: t.capGuides,
      menu,
    });
    document.body.append(this.#label);
  }

  makeMenu(options?: object): GuideMenu {
    const run = (command: (api: kwe_slides_api) => void): void => {
      const { api } = this;
      if (api && !api.isViewMode) command(api);
      // Read after the command, so a grid that was just switched is stored in its new state.
      if (api?.presentation) localStorage.setBool(this.#gridKey, api.presentation.isGridShown);
      NotificationCenter.trigger('edit:complete', this);
    };
    // The API is passed as a function, since the menu is made at launch, when there may be none
    // yet.
    return new GuideMenu(run, () => this.api, options);
  }

  setApi(api: kwe_slides_api): this {
    this.api = api;
    // The presentation may still be missing when the API arrives, so the stored grid is applied
    // only when the application is ready.
    NotificationCenter.on('app:ready', () => api.presentation?.setGridShown(localStorage.getBool(this.#gridKey)));
    api.kwe_registerCallback('kwe_onTrackGuide', (place?: number, x = 0, y = 0) => this.#show(place, x, y));
    return this;
  }

  #show(place: number | undefined, x: number, y: number): void {
    const label = this.#label;
    label.hidden = place === undefined;
    if (place === undefined) return;
    // The place comes in millimetres and is shown in the current unit. toFixed gives text with two
    // decimals, and Number takes idle zeros away: "2.50" becomes 2.5 and "12.00" becomes 12.
    label.textContent = `${Number(Metric.fnRecalcFromMM(place).toFixed(2))} ${Metric.getCurrentMetricName()}`;
    label.style.left = `${x + gap}px`;
    label.style.top = `${y + gap}px`;
  }
}
