/*
 * Builds the panel for selected pictures from shared sections for the frame, outline and shadow,
 * with buttons for the original size, cropping and replacing in between. The controls are made
 * once, after the rows of `form` are in place, and `showProps` then fills them from what the
 * engine tells. Changes go the other way, through the sections' callbacks or through `run`.
 */
import type { kwe_CImgProperty } from '#pravik/common/format/interface/drawingProperties.ts';
import type { Button } from '../../component/Button.ts';
import { Menu } from '../../component/menus/Menu.ts';
import type { MenuItem } from '../../component/menus/MenuItem.ts';
import { html, type Markup } from '../../core/markup.ts';
import type { DrawingCommand } from '../drawing/arrangeMenu.ts';
import { cropItems, cropTexts, toggleCrop } from './cropMenu.ts';
import { DrawingPanel } from './DrawingPanel.ts';
import { FrameSection, frameRows } from './FrameSection.ts';
import { LineSection, lineRows } from './LineSection.ts';
import { pictureTexts, restorePictureSize } from './pictureActions.ts';
import { makePictureMenu } from './pictureMenu.ts';
import { ShadowSection, shadowRows } from './ShadowSection.ts';
import { paneTexts } from './texts.ts';

/** The settings of selected pictures. */
export class ImageSettings extends DrawingPanel {
  /**
   * Empty until `createDelayedControls` has run, like the sections below. `PanelBase` makes the
   * controls before it calls `showProps`, so reading them there is fine.
   */
  btnCrop!: Button;
  #frame!: FrameSection;
  #line!: LineSection;
  #shadow!: ShadowSection;

  constructor() {
    super('ImageSettings', paneTexts.textPicture);
  }

  protected form(): Markup {
    return html`${frameRows()}
      <div class="setting"><span class="original-size"></span></div>
      <div class="setting"><span class="crop"></span></div>
      <div class="setting"><span class="replace"></span></div>
      ${lineRows()}${shadowRows()}`;
  }

  protected createDelayedControls(): void {
    this.#frame = new FrameSection(this, this.apply);
    this.button('original-size', { cls: 'dlg-btn', caption: pictureTexts.textOriginalSize }).on('click', () =>
      this.run(restorePictureSize),
    );
    const cropMenu = new Menu({ items: cropItems() });
    const crop = { cls: 'dlg-btn', caption: cropTexts.textCrop, hint: cropTexts.tipCrop, menu: cropMenu };
    this.btnCrop = this.button('crop', { ...crop, split: true, enableToggle: true });
    this.btnCrop.on('click', () => this.run(toggleCrop));
    // The value of each crop item is itself a command, a function that takes the engine.
    cropMenu.on('item:click', (_menu: Menu, { value }: MenuItem) => this.run(value as DrawingCommand));
    const menu = makePictureMenu({
      kind: 'change',
      // `api` is read at the click and not when the menu is made, so a later `setApi` counts.
      fromFile: () => this.api?.ChangeImageFromFile(),
      fromAddress: (address) => this.api?.ChangeImageFromUrl(address),
      complete: () => this.complete(),
    });
    this.button('replace', { cls: 'dlg-btn', caption: pictureTexts.textReplace, menu });
    this.#line = new LineSection(this, (stroke) => this.applyLook({ stroke }));
    this.#shadow = new ShadowSection(this, (look) => this.applyLook(look));
  }

  protected showProps(settings: kwe_CImgProperty): void {
    this.#frame.show(settings);
    this.#line.show(settings.ShapeProperties?.stroke ?? null);
    this.#shadow.show(settings.ShapeProperties?.shadow);
    this.btnCrop.toggle(settings.IsCropping === true, true);
    // Needs an unlocked panel and an engine that answers true; without an engine the button is
    // disabled.
    this.btnCrop.setDisabled(this._state.DisabledControls || this.api?.kwe_canEditCrop() !== true);
  }

  /**
   * Without an engine the command is skipped, but "editcomplete" is still asked for, which gives
   * the keys back to the document.
   */
  private run(command: DrawingCommand): void {
    if (this.api) command(this.api);
    this.complete();
  }
}
