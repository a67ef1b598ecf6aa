/*
 * Shows a small button beside what was pasted, whose menu offers other ways to paste it. The
 * engine drives it through two callbacks: one brings the codes of the choices and the place, the
 * other hides the button. The element around the button is made once and kept, while the button
 * and its menu are built anew only when the choices change. A chosen code goes back to the engine,
 * except for text with other columns, which is passed on as a notification.
 */
import { c_oSpecialPasteProps as options } from '#pravik/common/base/codes/clipboard.ts';
import { Button } from '../component/Button.ts';
import { Menu } from '../component/menus/Menu.ts';
import type { MenuItem } from '../component/menus/MenuItem.ts';
import { Controller } from '../core/Controller.ts';
import type { FrameApi } from '../core/engine.ts';
import { element, html } from '../core/markup.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { texts } from '../util/Locale.ts';

const t = texts('Common.Controllers.PasteOptions', {
  tipOptions: 'Other ways to paste',
  txtSource: 'Keep the source formatting',
  txtDestination: 'Use the formatting of this place',
  txtText: 'Text only',
  txtSourceEmbed: 'Keep the source formatting, with the data',
  txtDestinationEmbed: 'Use the formatting of this place, with the data',
  txtSourceLink: 'Keep the source formatting, linked to the data',
  txtDestinationLink: 'Use the formatting of this place, linked to the data',
  txtOverwrite: 'Replace the cells',
  txtNest: 'Put the table into the cell',
  txtAll: 'Everything',
  txtValues: 'Values',
  txtFormulas: 'Formulas',
  txtFormats: 'Formatting',
  txtWidths: 'Column widths',
  txtTransposed: 'Rows as columns',
  txtColumns: 'Text with other columns…',
  txtPicture: 'Picture',
});

/**
 * A code without an entry here is left out of the menu.
 */
const captions: Readonly<Record<number, keyof typeof t>> = {
  [options.sourceformatting]: 'txtSource',
  [options.destinationFormatting]: 'txtDestination',
  [options.keepTextOnly]: 'txtText',
  [options.sourceFormattingEmbedding]: 'txtSourceEmbed',
  [options.destinationFormattingEmbedding]: 'txtDestinationEmbed',
  [options.sourceFormattingLink]: 'txtSourceLink',
  [options.destinationFormattingLink]: 'txtDestinationLink',
  [options.overwriteCells]: 'txtOverwrite',
  [options.nestTable]: 'txtNest',
  [options.cellValues]: 'txtValues',
  [options.cellFormulas]: 'txtFormulas',
  [options.cellFormats]: 'txtFormats',
  [options.columnWidths]: 'txtWidths',
  [options.transposed]: 'txtTransposed',
  [options.useTextImport]: 'txtColumns',
  [options.picture]: 'txtPicture',
};

interface ShowOptions {
  kwe_getOptions(): readonly number[] | null;
  /** In pixels of the view; null where what was pasted is out of sight. */
  kwe_getPlace(): { X: number; Y: number } | null;
}
interface PasteApi extends FrameApi {
  kwe_SpecialPaste?(option: number): void;
}

/**
 * Used twice: as the distance from the given place, and as the margin to the right and bottom
 * edges of the area.
 */
const gap = 4;

/** The button beside what was pasted, with other ways to paste it. */
export class PasteOptions extends Controller {
  api: PasteApi | null = null;
  #place: HTMLElement | null = null;
  #button: Button | null = null;
  /**
   * The codes the present button was made for, joined by commas, so that two lists compare as
   * strings. Their order counts.
   */
  #shown = '';

  setApi(api: PasteApi): this {
    this.api = api;
    api.kwe_registerCallback('kwe_onShowSpecialPasteOptions', (info: ShowOptions) => this.show(info));
    api.kwe_registerCallback('kwe_onHideSpecialPasteOptions', () => this.hide());
    return this;
  }

  hide(): void {
    // `#shown` stays as it is, so the same choices can come back later without a new button.
    if (this.#place) this.#place.hidden = true;
  }

  show(info: ShowOptions): void {
    const choices = info.kwe_getOptions() ?? [];
    const place = info.kwe_getPlace();
    const area = document.querySelector<HTMLElement>('#editor_sdk');
    if (choices.length === 0 || !place || !area) {
      this.hide();
      return;
    }
    this.#place ??= area.appendChild(element(html`<div class="paste-options"></div>`));
    if (this.#shown !== String(choices)) this.makeButton(choices);
    // What is hidden has no size.
    this.#place.hidden = false;
    const { style, offsetWidth: width, offsetHeight: height } = this.#place;
    // A place beyond the right edge still counts as seen, because `left` is pulled back into the
    // area below.
    const isSeen = place.X >= 0 && place.Y >= 0 && place.Y < area.clientHeight;
    this.#place.hidden = !isSeen;
    // In an area 800 wide, a button 40 wide at X = 790 gets min(794, 756) = 756. The outer `max`
    // holds it at 0 where the area is too narrow for the button and its margin.
    style.left = `${Math.max(0, Math.min(place.X + gap, area.clientWidth - width - gap))}px`;
    style.top = `${Math.max(0, Math.min(place.Y + gap, area.clientHeight - height - gap))}px`;
  }

  private makeButton(choices: readonly number[]): void {
    this.#shown = String(choices);
    const isOfCells = choices.includes(options.cellValues);
    const menu = new Menu({
      items: choices.flatMap((value) => {
        // Where cell values are among the choices, keeping the source formatting is offered as
        // “Everything”, to set it apart from pasting values alone.
        const name = isOfCells && value === options.sourceformatting ? 'txtAll' : captions[value];
        return name ? [{ caption: t[name], value }] : [];
      }),
    });
    menu.on('item:click', (_menu: Menu, { value }: MenuItem) => {
      // This choice returns early: the engine is not called and `edit:complete` is not sent, so
      // the rest is up to the listeners of `paste:columns`.
      if (Number(value) === options.useTextImport) {
        NotificationCenter.trigger('paste:columns');
        return;
      }
      this.api?.kwe_SpecialPaste?.(Number(value));
      NotificationCenter.trigger('edit:complete');
    });
    // Takes the former button out, or both would stand side by side. `show` makes `#place` before
    // it calls this method.
    this.#place!.replaceChildren();
    this.#button = new Button({
      cls: 'btn-toolbar',
      iconCls: 'btn-paste',
      hint: t.tipOptions,
      ariaLabel: t.tipOptions,
      menu,
    });
    this.#button.render(this.#place!);
  }
}
