/*
 * Builds the panel rows for the shadow of the selected drawings and turns each change into new
 * shape properties that carry the shadow. show() keeps the shadow that the selection reports, and
 * changes of colour, visibility or details start from a copy of it, while a preset starts afresh.
 * The checkbox, the colour button and the presets go through #send() to the callback, and the
 * dialog gets the same callback directly. The markup must be in the panel before the class is
 * constructed, since the constructor looks up its places by name.
 */
import { kwe_CShadowProperty } from '#pravik/common/format/effects/kwe_CShadowProperty.ts';
import { kwe_CShapeProperty } from '#pravik/common/format/interface/shapeProperties.ts';
import type { Button } from '../../component/Button.ts';
import type { ButtonColored } from '../../component/ButtonColored.ts';
import { CheckBox } from '../../component/fields/CheckBox.ts';
import { Menu } from '../../component/menus/Menu.ts';
import type { MenuItem } from '../../component/menus/MenuItem.ts';
import { html, type Markup } from '../../core/markup.ts';
import { ThemeColor } from '../../util/ThemeColor.ts';
import { fillTexts as t } from './fillTexts.ts';
import { type PanelApi, type PanelBase, row, showColor } from './PanelBase.ts';
import { ShapeShadowDialog } from './ShapeShadowDialog.ts';

/** Where the preset shadows fall, by the keys of their texts. They are named after the edge that holds them. */
const presets = [
  ['tl', 'textToLowerRight'],
  ['t', 'textDown'],
  ['tr', 'textToLowerLeft'],
  ['l', 'textToRight'],
  ['ctr', 'textAllAround'],
  ['r', 'textToLeft'],
  ['bl', 'textToUpperRight'],
  ['b', 'textUp'],
  ['br', 'textToUpperLeft'],
] as const;

function presetShadow(name: string): kwe_CShadowProperty {
  const shadow = new kwe_CShadowProperty();
  shadow.putPreset(name);
  return shadow;
}

export const shadowRows = (): Markup => html`<div class="setting-group shadow-rows">
  <h3>${t.textShadow}</h3>
  <div class="setting"><span class="shadow-shown"></span></div>
  ${row(t.textShadowColor, 'shadow-color')}
  <div class="setting"><span class="shadow-kind"></span></div>
  <div class="setting"><span class="shadow-adjust"></span></div>
</div>`;

/** The rows for the shadow of drawings. */
export class ShadowSection {
  readonly #box: CheckBox;
  readonly #color: ButtonColored;
  readonly #adjust: Button;
  /** Null without a shadow; nothing where the drawings have different ones. */
  #shadow: kwe_CShapeProperty['shadow'];

  constructor(
    private readonly panel: PanelBase<PanelApi, object>,
    private readonly apply: (settings: kwe_CShapeProperty) => void,
  ) {
    this.#box = panel.lock(new CheckBox({ el: panel.place('shadow-shown'), labelText: t.textShowShadow }));
    this.#box.on('change', () => {
      // Ticked where there was no shadow, the box sends the preset 'tl', which #current falls back
      // to. Unticked, it sends null, which show() reads as no shadow.
      this.#send(this.#box.isChecked() ? this.#current : null);
      panel.complete();
    });
    this.#color = panel.colorButton('shadow-color', t.textShadowColor, (color) => {
      // The getter makes a copy, so the colour goes on an object of its own and the kept shadow
      // stays as it was until show() runs again.
      const shadow = this.#current;
      shadow.putColor(ThemeColor.getRgbColor(color));
      this.#send(shadow);
    });
    const kinds = new Menu({
      items: presets.map(([value, key]) => ({ value, caption: t[key], checkable: true, toggleGroup: 'shadow' })),
    });
    kinds.on('show:before', () => {
      // The marks are worked out anew at each opening. Without a shadow, or with different ones,
      // the comparison gives undefined and no preset is checked.
      for (const item of kinds.items)
        item.setChecked(this.#shadow?.IsIdentical(presetShadow(String(item.value))) === true, true);
    });
    kinds.on('item:click', (_menu: Menu, { value }: MenuItem) => {
      // Nothing of the kept shadow is carried over: a preset is sent as a shadow of its own.
      this.#send(presetShadow(String(value)));
      panel.complete();
    });
    panel.button('shadow-kind', { cls: 'dlg-btn', caption: t.textShadowKind, menu: kinds });
    this.#adjust = panel.button('shadow-adjust', { cls: 'dlg-btn', caption: t.textAdjustShadow });
    this.#adjust.on('click', () => {
      const { api } = panel;
      if (!api) return;
      new ShapeShadowDialog({
        api,
        shadowProps: this.#current,
        methodApplySettings: apply,
        handler: () => panel.complete(),
      }).show();
    });
  }

  /** A shadow to change: that of the drawings, or a new one. */
  get #current(): kwe_CShadowProperty {
    const shadow = new kwe_CShadowProperty();
    if (this.#shadow) Object.assign(shadow, this.#shadow.createDuplicate());
    else shadow.putPreset('tl');
    // Undefined means that the drawings differ, so the new shadow is marked as standing for many.
    // Null gets the plain preset.
    if (this.#shadow === undefined) shadow.standForMany();
    return shadow;
  }

  #send(shadow: kwe_CShadowProperty | null): void {
    this.apply(Object.assign(new kwe_CShapeProperty(), { shadow }));
  }

  show(shadow: kwe_CShapeProperty['shadow']): void {
    this.#shadow = shadow;
    this.#box.setValue(shadow === undefined ? 'indeterminate' : shadow !== null, true);
    showColor(this.#color, shadow?.getShownColor());
    // Differing shadows don't lock the controls, since #current can supply one to change. The
    // button for presets is left out, so that a preset can bring a shadow where there is none.
    const isFixed = this.panel._state.DisabledControls || shadow === null;
    for (const control of [this.#color, this.#adjust]) control.setDisabled(isFixed);
  }
}
