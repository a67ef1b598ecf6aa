/*
 * Ties the slide panel, the toolbar and the menu of slides to the slides API. Presses and keys in
 * the panel arrive as events and change which slides are chosen; setChosen writes that to the
 * panel and the API alike. Menu commands go through run, which skips them in view mode and then
 * announces that the edit is complete. The callbacks registered in setApi lead the other way and
 * bring the panel up to date. onLaunch has to come before setApi, which already uses the panel.
 */
import { c_oKweTypeSelectElement } from '#pravik/common/base/codes/editorNotices.ts';
import type { kwe_slides_api } from '#pravik/slide/api/kwe_slides_api.ts';
import type { Slide } from '#pravik/slide/model/Slide.ts';
import { lateMenu } from '../../../../common/main/app/view/theme/lateMenu.ts';
import { addIcons } from '../../../../common/main/lib/component/icons/sprite.ts';
import { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import type { MenuItem, MenuItemOptions } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import { MenuManager } from '../../../../common/main/lib/component/menus/MenuManager.ts';
import { objectMenus } from '../../../../common/main/lib/controller/frameParts.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { HoverTip } from '../../../../documenteditor/main/app/view/HoverTip.ts';
import type { Toolbar } from '../../../../documenteditor/main/app/view/Toolbar.ts';
import { guideTexts } from '../view/guideMenu.ts';
import { SlidePanel } from '../view/SlidePanel.ts';
import { slideTexts as t } from '../view/texts.ts';

declare module '../../../../common/main/lib/core/Application.ts' {
  interface ApplicationControllers {
    Slides: Slides;
  }
}

/** What a press does to the slides that are chosen. */
type Choice = 'only' | 'one more' | 'range';

type Command = (api: kwe_slides_api) => void;
/**
 * The key iconCls is left out altogether where there is no icon, instead of being set to
 * undefined.
 */
const item = (caption: string, command: Command, iconCls?: string): MenuItemOptions => ({
  caption,
  value: command,
  ...(iconCls && { iconCls }),
});
const divider: MenuItemOptions = { caption: '--' };

const large = 'btn-toolbar x-huge icon-top';

/** What a presentation has besides its texts: slides that come, go and change places, and the drawings on them. */
export class Slides extends Controller {
  api: kwe_slides_api | null = null;
  panel!: SlidePanel;
  toolbar!: Toolbar;
  /** Where a range of slides begins. */
  #rangeStart = 0;
  #slideMenu!: Menu;
  /** The menu leads to that of guides, too. */
  #hasGuides = false;

  override onLaunch(): void {
    const application = this.getApplication();
    this.panel = new SlidePanel();
    this.toolbar = application.getController('Toolbar')!.toolbar;
    // Reads this.toolbar, so it has to follow the line that sets it.
    this.addControls();
    this.makeMenus();
    this.addListeners({
      SlidePanel: {
        'slide:select': (index: number, how: Choice) => this.choose(index, how),
        'slide:move': (index: number, gap: number) => this.move(index, gap),
        'slide:menu': (index: number, x: number, y: number) => this.openMenu(index, x, y),
        'slide:key': (event: KeyboardEvent) => this.onKey(event),
        'slide:paint': (index: number, canvas: HTMLCanvasElement) => {
          this.api?.kwe_drawSlide(index, canvas);
          // Marked with each painting. Only an explicit false counts as hidden; a slide that is
          // missing or has no such value is shown as visible.
          this.panel.markHidden(index, this.api?.presentation?.Slides[index]?.show === false);
        },
      },
    });
    const shortcuts = application.getController('Common.Controllers.Shortcuts');
    shortcuts?.onAction('NewSlide', () => this.runByKeys((api) => api.kwe_addSlide()), true);
    shortcuts?.onAction('DuplicateSlide', () => this.runByKeys((api) => api.kwe_duplicate()), true);
    // kwe_canGroup guards the call: with nothing to group, the press changes nothing and still
    // ends the edit through run.
    shortcuts?.onAction('GroupDrawings', () => this.run((api) => api.kwe_canGroup() && api.kwe_groupDrawings()), true);
    shortcuts?.onAction(
      'UngroupDrawings',
      () => this.run((api) => api.kwe_canUngroup() && api.kwe_ungroupDrawings()),
      true,
    );
    // Passed as a function, so menuOfSlide runs only when the menu is wanted and can complete it
    // then.
    objectMenus.add({ kinds: [c_oKweTypeSelectElement.Slide], menu: () => this.menuOfSlide() });
  }

  private addControls(): void {
    addIcons({ 'btn-media': { line: 'M3.5 4.5h13v11h-13z', accent: 'M8.5 7.5l4.5 2.5-4.5 2.5z' } });
    const { toolbar } = this;
    // A pick adds a slide with that layout, so no layout is marked as the current one. A press on
    // the button itself adds a slide without naming a layout.
    const layouts = this.layoutMenu((api, index) => api.kwe_addSlide(index), false);
    toolbar
      .addButton('addslide', 'btn-addslide', t.tipNewSlide, {
        cls: large,
        caption: t.capNewSlide,
        menu: layouts,
        split: true,
      })
      .on('click', () => this.run((api) => api.kwe_addSlide()));
    const media = new Menu({
      items: [item(t.textFilm, (api) => api.kwe_addMedia(true)), item(t.textSound, (api) => api.kwe_addMedia(false))],
    });
    this.runItems(media);
    toolbar.addButton('media', 'btn-media', t.tipMedia, { cls: large, caption: t.capMedia, menu: media });
    toolbar.buttons.fitwidth.setCaption(t.capFitSlide);
    const { statusbar } = this.getApplication().getController('Statusbar')!;
    // Takes the last item for the one that fits the page; an item added behind it would get this
    // caption instead.
    (statusbar.cntZoom.menu as Menu).items.at(-1)!.setCaption(t.capFitSlide);
  }

  private makeMenus(): void {
    this.#slideMenu = new Menu({
      items: [
        item(t.textCut, (api) => api.kwe_copySlide(true), 'btn-cut'),
        item(t.textCopy, (api) => api.kwe_copySlide(), 'btn-copy'),
        item(t.textPaste, (api) => api.Paste(), 'btn-paste'),
        item(t.textKeepLook, (api) => api.kwe_keepSourceLook()),
        divider,
        item(t.capNewSlide, (api) => api.kwe_addSlide(), 'btn-addslide'),
        item(t.textDuplicate, (api) => api.kwe_duplicateSlides()),
        { caption: t.textLayout, menu: this.layoutMenu((api, index) => api.kwe_changeLayout(index), true) },
        item(t.textDeleteSlide, (api) => api.kwe_deleteSlides(), 'btn-delete'),
        { ...item(t.textHideSlide, (api) => api.kwe_hideSlides(!api.kwe_areSlidesHidden())), checkable: true },
        divider,
        item(t.textMoveUp, (api) => this.step(api, true)),
        item(t.textMoveDown, (api) => this.step(api, false)),
      ],
    });
    // Only right behind a paste it is known what is meant.
    const keepLook = this.#slideMenu.items.find(({ caption }) => caption === t.textKeepLook);
    // Found by its caption, so it may change its place in the menu but not share its text with an
    // earlier item.
    const hide = this.#slideMenu.items.find(({ caption }) => caption === t.textHideSlide);
    // Taken by position: the two moves have to be the last items at this moment. The guides that
    // menuOfSlide adds later do no harm, as the items are already held here.
    const [earlier, later] = this.#slideMenu.items.slice(-2);
    // Asked anew at every opening, since the chosen slides and their places change. A move is
    // disabled where gapBeside finds no gap, as for the first slide on its way up.
    this.#slideMenu.on('show:before', () => {
      keepLook?.setVisible(this.api?.canKeepSourceLook() === true);
      hide?.setChecked(this.api?.kwe_areSlidesHidden() === true, true);
      earlier?.setDisabled(this.api !== null && this.gapBeside(this.api, true) === null);
      later?.setDisabled(this.api !== null && this.gapBeside(this.api, false) === null);
    });
    this.runItems(this.#slideMenu, () => this.takeKeys());
  }

  /**
   * What is passed as then runs last, because run ends with edit:complete. The slide menu uses it
   * to give the keys back to the panel after a command.
   */
  private runItems(menu: Menu, then?: () => void): void {
    menu.on('item:click', (_menu: Menu, { value }: MenuItem) => {
      this.run(value as Command);
      then?.();
    });
  }

  /** The layouts, with that of the current slide marked where it is to change. */
  private layoutMenu(choose: (api: kwe_slides_api, index: number) => void, isMarked: boolean): Menu {
    const menu = lateMenu('design-menu', async () => {
      const { fillLayouts } = await import('../view/designMenus.ts');
      return (filled) => this.api && fillLayouts(filled, this.api, isMarked);
    });
    // The values here are indexes of layouts and not commands, so this menu has its own listener
    // instead of that of runItems.
    menu.on('item:click', (_menu: Menu, { value }: MenuItem) => this.run((api) => choose(api, Number(value))));
    return menu;
  }

  setApi(api: kwe_slides_api): this {
    this.api = api;
    // focusin and focusout bubble, unlike focus and blur, so two listeners on the panel cover
    // everything inside it.
    this.panel.el.addEventListener('focusin', () => api.kwe_setSlidesFocused(true));
    this.panel.el.addEventListener('focusout', () => api.kwe_setSlidesFocused(false));
    new HoverTip(this.getApplication().getController('Viewport')!.boxSdk).setApi(api);
    api.kwe_setPrompts({
      title: t.promptTitle,
      subtitle: t.promptSubtitle,
      text: t.promptText,
      picture: t.promptPicture,
      table: t.promptTable,
      chart: t.promptChart,
    });
    api.kwe_registerCallback('kwe_onCountPages', (count: number) => {
      // Without a presentation the panel assumes slides of 4 to 3 and the first one as current.
      // The choice is emptied, as after a new count the old places may stand for other slides.
      const { Width = 4, Height = 3, CurPage = 0 } = api.presentation ?? {};
      api.kwe_chooseSlides([]);
      this.panel.setSlides(count, Width / Height);
      // The slide may be current since before it was in the list.
      this.panel.select(CurPage);
    });
    api.kwe_registerCallback('kwe_onSlidePressed', () => this.goOnWithOne());
    api.kwe_registerCallback('kwe_onCurrentPage', (index: number) => this.panel.select(index));
    api.kwe_registerCallback('kwe_onPeopleOnSlides', (members: ReadonlyMap<number, readonly string[]>) => {
      const people = [...members].map(([index, ids]) => {
        // An id that nobody is found for is dropped, because flatMap takes an empty array as
        // nothing. A slide may so end up with an empty list.
        const here = ids.flatMap((id) => api.sharing?.findPerson(id) ?? []);
        return [index, here] as const;
      });
      this.panel.showPeople(new Map(people));
    });
    api.kwe_registerCallback('kwe_onPagesChanged', (first: number, last?: number) => {
      // The order comes first: the places to be painted again are those of the new order.
      this.followOrder(api);
      this.panel.invalidate(first, last);
    });
    return this;
  }

  /**
   * The slides in the order that was last passed on, compared by identity to notice a move. It is
   * a copy, so a change made in the presentation's own array still shows up as a difference.
   */
  private order: readonly Slide[] = [];
  /** The same slides stay chosen where somebody else moves some. */
  private followOrder({ presentation, chosenSlides }: kwe_slides_api): void {
    const { Slides: slides = [], CurPage = 0 } = presentation ?? {};
    // Most notices only concern what is on a slide; with the same slides in the same places, the
    // panel needs no reordering.
    if (slides.length === this.order.length && slides.every((slide, place) => slide === this.order[place])) return;
    this.order = [...slides];
    // Turns the chosen slides into their new places: if B is chosen and A, B, C becomes B, A, C,
    // the chosen place goes from 1 to 0.
    this.panel.reorder([...slides.keys()].filter((place) => chosenSlides.includes(slides[place]!)));
    this.panel.select(CurPage);
  }

  /**
   * The end of the edit is announced even if the command was skipped, so the press is finished in
   * view mode as well.
   */
  private run(command: Command): void {
    const { api } = this;
    if (api && !api.isViewMode) command(api);
    NotificationCenter.trigger('edit:complete', this.toolbar);
  }

  /** The keys that follow are meant for the new slide, if these were meant for one. */
  private runByKeys(command: Command): void {
    // Has to be read before the command, since run announces the end of the edit and the panel may
    // have lost the keys by then.
    const { hasKeys } = this.panel;
    this.run(command);
    if (hasKeys) this.takeKeys();
  }

  // The panel

  private setChosen(indexes: readonly number[]): void {
    this.panel.chosen = indexes;
    this.api?.kwe_chooseSlides(indexes);
  }

  /** Who goes on with one slide means no other: those that were chosen may be far out of sight. */
  private goOnWithOne(): void {
    // With none or one chosen there is nothing to let go, so ordinary presses on a slide cost no
    // update.
    if (this.panel.chosen.length < 2) return;
    this.setChosen([]);
    this.panel.select(this.api?.presentation?.CurPage ?? 0);
  }

  private choose(index: number, how: Choice): void {
    const current = this.api?.presentation?.CurPage ?? 0;
    const { panel } = this;
    // If the current slide is not among the chosen ones, that choice is out of date or empty. The
    // current slide then counts as the only one chosen, and a range begins at it.
    const isKnown = panel.chosen.includes(current);
    const before = isKnown ? panel.chosen : [current];
    if (!isKnown) this.#rangeStart = current;
    if (how === 'range') {
      // Works in both directions: with the start at 5, a press on 2 gives [2, 3, 4, 5]. The start
      // stays, so the next range is measured from 5 again.
      const [first, last] = [Math.min(this.#rangeStart, index), Math.max(this.#rangeStart, index)];
      this.setChosen(Array.from({ length: last - first + 1 }, (_, offset) => first + offset));
    } else {
      this.#rangeStart = index;
      // With [1, 3] chosen, one more press on 4 gives [1, 3, 4] and one on 3 leaves [1]. With only
      // [3] chosen, a press on 3 keeps it, since no others are left.
      const others = before.filter((one) => one !== index);
      // One always stays.
      if (how === 'only') this.setChosen([index]);
      else this.setChosen(before.includes(index) && others.length ? others : [...others, index]);
    }
    // A press can take the slide out of the choice. The first one that is left becomes current
    // then, so the current slide is always a chosen one.
    this.select(panel.chosen.includes(index) ? index : panel.chosen[0]!);
    panel.select(this.api?.presentation?.CurPage ?? 0);
  }

  /** A chosen slide takes the others along. They stay chosen, and the keys that follow are meant for them. */
  private move(index: number, gap: number): void {
    const { panel } = this;
    if (!panel.chosen.includes(index)) this.setChosen([index]);
    // Kept from before the move, because the slides stand side by side afterwards: three chosen
    // slides that now begin at 4 give [4, 5, 6].
    const { length } = panel.chosen;
    this.select(index);
    this.run((api) => {
      const first = api.kwe_moveSlides(gap);
      this.setChosen(Array.from({ length }, (_, offset) => first + offset));
      panel.select(api.presentation?.CurPage ?? 0);
    });
    // Comes after run, whose edit:complete ends the edit; the panel takes the keys again only
    // then.
    this.takeKeys();
  }

  /** The gap before the slide that stands before the chosen ones, or behind the one that follows them. */
  private gapBeside(api: kwe_slides_api, isBack: boolean): number | null {
    const { Slides: slides = [] } = api.presentation ?? {};
    const places = api.getChosenSlides().map((slide) => slides.indexOf(slide));
    // Gap n lies before slide n, and the last gap equals the number of slides. With 1 and 2 chosen
    // out of five, the way up gives 0 and the way down 4, behind slide 3. Slide 0 gives -1 on the
    // way up and slide 4 gives 6 on the way down, so both are null. No chosen slide gives an
    // infinite value, which is null too.
    const gap = isBack ? Math.min(...places) - 1 : Math.max(...places) + 2;
    return gap >= 0 && gap <= slides.length ? gap : null;
  }

  private step(api: kwe_slides_api, isBack: boolean): void {
    const gap = this.gapBeside(api, isBack);
    // The current slide leads the move. If the panel does not have it among the chosen ones, move
    // chooses it alone.
    if (gap !== null) this.move(api.presentation?.CurPage ?? 0, gap);
  }

  /** Keys that follow are meant for the slide as a whole. */
  private select(index: number): void {
    this.api?.goToPage(index);
    this.takeKeys();
  }
  takeKeys(): void {
    // The engine stops taking keys before the panel gets the focus, so a key is not meant for
    // both.
    this.api?.kwe_enableKeyEvents(false);
    this.panel.focus();
  }

  private openMenu(index: number, x: number, y: number): void {
    if (!this.api || this.api.isViewMode) return;
    // A slide outside the choice becomes the only one chosen; on a chosen slide, the commands of
    // the menu work on the whole choice.
    if (!this.panel.chosen.includes(index)) this.setChosen([index]);
    this.select(index);
    // Has to come before the menu is shown, or it would close this one as well.
    MenuManager.hideAll();
    this.#slideMenu.showAt(x, y);
  }

  private onKey(event: KeyboardEvent): void {
    const { api } = this;
    const { presentation } = api ?? {};
    if (!api || !presentation) return;
    const chooseAll = (): void => {
      this.setChosen(presentation.Slides.map((_, index) => index));
      this.panel.select(presentation.CurPage);
    };
    const leave = (): void => {
      this.goOnWithOne();
      NotificationCenter.trigger('edit:complete', this.toolbar);
    };
    const commands: Readonly<Record<string, (() => void) | undefined>> = {
      Delete: () => api.kwe_deleteSlides(),
      Backspace: () => api.kwe_deleteSlides(),
      Enter: () => presentation.addSlide(),
      // The drawings on the slide have the keys again.
      Escape: leave,
      // The next Tab goes to one of them, and takes the place of no text that is still selected.
      Tab: () => {
        api.goToPage(presentation.CurPage);
        leave();
      },
    };
    const isCommand = event.ctrlKey || event.metaKey;
    const isAll = isCommand && event.key.toLowerCase() === 'a';
    const { CurPage: now, Slides: slides } = presentation;
    const places: Readonly<Record<string, number | undefined>> = {
      ArrowUp: now - 1,
      ArrowLeft: now - 1,
      ArrowDown: now + 1,
      ArrowRight: now + 1,
      Home: 0,
      End: slides.length - 1,
    };
    // Keeps the place within the slides: ArrowUp on slide 0 asks for -1 and stays at 0, and
    // ArrowDown on the last slide stays there. A key without a place gives the current one.
    const place = Math.max(0, Math.min(places[event.key] ?? now, slides.length - 1));
    const go = (): void => {
      // Alone, the key goes to another slide, and with Shift it stretches the range up to it. With
      // Ctrl or Cmd it carries the current slide itself to that place, so Home puts it first.
      if (!isCommand) this.choose(place, event.shiftKey ? 'range' : 'only');
      else if (place !== now && !api.isViewMode) {
        this.setChosen([]);
        presentation.moveSlide(now, place);
      }
    };
    // Select-all is tested first, then the keys with a place, then the commands. The test is for
    // undefined, because Home has the place 0, which would count as false.
    const command = isAll ? chooseAll : places[event.key] === undefined ? commands[event.key] : go;
    // A key that means nothing to the panel is passed on to the engine, and its default is left
    // alone here.
    if (!command) api.onKeyDown(event);
    else {
      event.preventDefault();
      command();
    }
  }

  private menuOfSlide(): Menu {
    const guides = this.getApplication().getController('Guides');
    // Guides are added at the first use and not at launch, when their controller may not exist
    // yet. The flag keeps later openings from adding them a second time.
    if (guides && !this.#hasGuides) {
      this.#hasGuides = true;
      this.#slideMenu.addItem(divider);
      this.#slideMenu.addItem({ caption: guideTexts.capGuides, menu: guides.makeMenu({ menuAlign: 'tl-tr' }) });
    }
    return this.#slideMenu;
  }
}
