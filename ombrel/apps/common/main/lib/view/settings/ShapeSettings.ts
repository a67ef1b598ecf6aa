/*
 * Puts the settings of selected shapes together from sections for fill, line, shadow and frame.
 * form() supplies the markup, createDelayedControls() builds the sections in it, and showProps()
 * hands each section its part of the selection's properties, so the sections must exist by then.
 * Changes travel the other way: the sections call back and the panel applies a partial look, while
 * the frame section is given the panel's own apply.
 */
import type { kwe_CImgProperty } from '#pravik/common/format/interface/drawingProperties.ts';
import type { Button } from '../../component/Button.ts';
import { html, type Markup } from '../../core/markup.ts';
import { texts } from '../../util/Locale.ts';
import { DrawingPanel } from './DrawingPanel.ts';
import { FillSection, fillRows } from './FillSection.ts';
import { FrameSection, frameRows } from './FrameSection.ts';
import { LineSection, lineRows } from './LineSection.ts';
import { ShadowSection, shadowRows } from './ShadowSection.ts';
import { ShapeMenu } from './shapeMenu.ts';
import { paneTexts } from './texts.ts';

const t = texts('Common.Views.ShapeSettings', { textChangeShape: 'Change shape' });

/** The settings of selected shapes. */
export class ShapeSettings extends DrawingPanel {
  btnEditChangeShape!: Button;
  #frame!: FrameSection;
  #fill!: FillSection;
  #line!: LineSection;
  #shadow!: ShadowSection;

  constructor() {
    super('ShapeSettings', paneTexts.textShape);
  }

  protected form(): Markup {
    return html`${fillRows()}${lineRows()}${shadowRows()}${frameRows()}
      <div class="setting"><span class="change-shape"></span></div>`;
  }

  protected createDelayedControls(): void {
    this.#fill = new FillSection(this, {
      apply: (fill) => this.applyLook({ fill }),
      pickPicture: (type) => this.api?.ChangeShapeImageFromFile(type),
    });
    this.#line = new LineSection(this, (stroke) => this.applyLook({ stroke }));
    this.#shadow = new ShadowSection(this, (look) => this.applyLook(look));
    this.#frame = new FrameSection(this, this.apply);
    const menu = new ShapeMenu((type) => {
      this.applyLook({ type });
      this.complete();
    });
    this.btnEditChangeShape = this.button('change-shape', { cls: 'dlg-btn', caption: t.textChangeShape, menu });
  }

  protected showProps(settings: kwe_CImgProperty): void {
    const { ShapeProperties: look } = settings;
    this.#frame.show(settings);
    this.#fill.show(look?.fill ?? null);
    // Just an explicit false hides the rows: they stay while canFill is undefined or there are no
    // shape properties.
    this.place('fill-rows').hidden = look?.canFill === false;
    this.#line.show(look?.stroke ?? null);
    // Undefined must not become null here, as it does for fill and line: the shadow section takes
    // undefined for differing shadows and null for none.
    this.#shadow.show(look?.shadow);
    // A line stays a line, and a part of a diagram what the diagram makes of it.
    const isFixed = look?.canFill === false || look?.isFromSmartArtInternal === true;
    this.btnEditChangeShape.setDisabled(this._state.DisabledControls || isFixed);
  }
}
