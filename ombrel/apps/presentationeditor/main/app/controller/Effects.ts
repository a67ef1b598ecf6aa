/*
 * Offers two menus for presentations: how a slide comes in and gives way, and what a click does to
 * the selected drawings. Command items carry a function as their value, which runItems calls with
 * the API unless there is none or it is in view mode. The menus keep no state of their own: each
 * time one is about to show, it asks the API for the current settings and marks its items anew.
 */
import type { kwe_slides_api } from '#pravik/slide/api/kwe_slides_api.ts';
import { addIcons } from '../../../../common/main/lib/component/icons/sprite.ts';
import { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import { MenuItem, type MenuItemOptions } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import type { Toolbar } from '../../../../documenteditor/main/app/view/Toolbar.ts';

const t = texts('PE.Controllers.Effects', {
  capTransition: 'Transition',
  tipTransition: 'Choose how the slide comes in during the show',
  textNone: 'None',
  textFade: 'Fade',
  textPush: 'Push',
  textCover: 'Cover',
  textUncover: 'Uncover',
  textWipe: 'Wipe',
  textSplit: 'Split',
  textCircle: 'Circle',
  textZoom: 'Zoom',
  textForAll: 'Apply to all slides',
  textNextSlide: 'Next slide',
  textWithClick: 'With a click',
  textAfterSeconds: 'After {0} seconds',
  textLoop: 'Start over after the last slide',
  capAnimation: 'Animation',
  tipAnimation: 'Choose what a click does to the selected drawings during the show',
  textCome: 'Comes with a click',
  textComeByParagraph: 'Comes paragraph by paragraph',
  textGo: 'Goes with a click',
  textStay: 'No animation',
});

type Command = (api: kwe_slides_api) => void;
const item = (caption: string, value: Command): MenuItemOptions => ({ caption, value });

/**
 * The check marks are set by index, so this order must be that of the first items in the menu.
 * null means no transition. The element names are those of the files, where Uncover is p:pull.
 */
const transitions: readonly (readonly [caption: keyof typeof t, element: string | null])[] = [
  ['textNone', null],
  ['textFade', 'p:fade'],
  ['textPush', 'p:push'],
  ['textCover', 'p:cover'],
  ['textUncover', 'p:pull'],
  ['textWipe', 'p:wipe'],
  ['textSplit', 'p:split'],
  ['textCircle', 'p:circle'],
  ['textZoom', 'p:zoom'],
];

/**
 * Like the transitions, these are matched to menu items by index and have to stay at the top of
 * their menu.
 */
const animations = [
  ['textCome', 'come'],
  ['textComeByParagraph', 'comeByParagraph'],
  ['textGo', 'go'],
] as const;

/** Seconds that a slide is seen for when it gives way by itself. */
const times = [3, 5, 10, 15, 20, 30, 60, 120];

/** What happens in a show between the slides and on them. */
export class Effects extends Controller {
  api: kwe_slides_api | null = null;
  toolbar!: Toolbar;

  override onLaunch(): void {
    addIcons({
      'btn-transition': { line: 'M2.5 4.5h10v11h-10z', accent: 'M15.5 4.5h2v11h-2M8 10h7M13 8l2 2-2 2' },
      'btn-animation': {
        line: 'M12 4.5l1.7 3.6 3.8.5-2.8 2.7.7 3.900L12 13.300l-3.4 1.9.7-3.900z',
        accent: 'M2 7h4M2 10h3M2 13h4',
      },
    });
    this.toolbar = this.getApplication().getController('Toolbar')!.toolbar;
    // Made before the menu that holds it, and left empty until fillTimes runs.
    const nextSlide = new Menu({ menuAlign: 'tl-tr' });
    // Kept in a variable, so its mark can be set without counting its place in the menu.
    const loop = new MenuItem({
      ...item(t.textLoop, ({ presentation }) => presentation?.setLoop(!presentation.isLoop())),
      checkable: true,
    });
    const ways = new Menu({
      items: [
        ...transitions.map(([caption, element]) => ({
          ...item(t[caption], (api) => api.kwe_setTransition(element)),
          checkable: true,
        })),
        { caption: '--' },
        item(t.textForAll, (api) => api.kwe_setTransitionForAll()),
        { caption: '--' },
        { caption: t.textNextSlide, menu: nextSlide },
        loop,
      ],
    });
    ways.on('show:before', () => {
      // Without an API this is null, so "None" is marked. A transition that is not in the list
      // leaves all of these items unmarked.
      const current = this.api?.kwe_getTransition() ?? null;
      for (const [index, [, element]] of transitions.entries())
        ways.items[index]!.setChecked(element === current, true);
      this.fillTimes(nextSlide);
      loop.setChecked(this.api?.presentation?.isLoop() === true, true);
    });
    // The submenu needs a listener of its own, since addMenu sets one only on the menu of the
    // button. It sits on the menu and not on the items, so it still works after fillTimes has
    // replaced them.
    this.runItems(nextSlide);
    this.addMenu('transition', t.capTransition, t.tipTransition, ways);
    const effects = new Menu({
      items: [
        ...animations.map(([caption, animation]) => ({
          ...item(t[caption], (api) => api.kwe_animate(animation)),
          checkable: true,
        })),
        { caption: '--' },
        item(t.textStay, (api) => api.kwe_animate(null)),
      ],
    });
    effects.on('show:before', () => {
      const current = this.api?.kwe_getAnimations();
      // Everything is disabled while the API has no answer about animations. The loop below then
      // decides anew for the item on paragraphs, so it has to come second.
      for (const one of effects.items) one.setDisabled(!current);
      for (const [index, [, animation]] of animations.entries()) {
        const one = effects.items[index]!;
        one.setChecked(current?.includes(animation) === true, true);
        if (animation === 'comeByParagraph') one.setDisabled(!this.api?.kwe_canAnimateParagraphs());
      }
    });
    this.addMenu('animation', t.capAnimation, t.tipAnimation, effects);
  }

  /** Offers the usual times, and that of the current slide. */
  private fillTimes(menu: Menu): void {
    const current = this.api?.kwe_getSlideTime() ?? null;
    // A time that is not among the usual ones gets its own item: 12 seconds are offered between 10
    // and 15, while 10 adds nothing.
    const others = current === null || times.includes(current) ? [] : [current];
    // null, which stands for a click, is put in front of the sorted numbers. They need the
    // comparing function, as sort() alone compares as text and would put 10 before 3.
    const offered = [null, ...[...times, ...others].sort((first, second) => first - second)];
    // The menu is filled at every opening, so the old items have to go first or they would pile
    // up.
    menu.removeAll();
    for (const time of offered)
      menu.addItem({
        ...item(time === null ? t.textWithClick : t.textAfterSeconds.replace('{0}', `${time}`), (api) =>
          api.kwe_setSlideTime(time),
        ),
        checkable: true,
        checked: time === current,
      });
    menu.addItem({ caption: '--' });
    menu.addItem(item(t.textForAll, (api) => api.kwe_setSlideTimeForAll()));
  }

  private runItems(menu: Menu): void {
    menu.on('item:click', (_menu: Menu, { value }: MenuItem) => {
      // Dividers and the item that opens the submenu carry no function, so a click on them ends
      // here.
      if (typeof value !== 'function') return;
      // In view mode the command is skipped, but the toolbar is still told that the press is over.
      if (this.api && !this.api.isViewMode) (value as Command)(this.api);
      this.toolbar.complete();
    });
  }

  /**
   * The icon is found by the name of the button: "transition" needs "btn-transition", which
   * onLaunch has added before.
   */
  private addMenu(name: string, caption: string, hint: string, menu: Menu): void {
    this.runItems(menu);
    this.toolbar.addButton(name, `btn-${name}`, hint, { cls: 'btn-toolbar x-huge icon-top', caption, menu });
  }

  setApi(api: kwe_slides_api): this {
    this.api = api;
    return this;
  }
}
