import { ComboBox, type ComboBoxOptions } from '../../component/fields/ComboBox.ts';
import type { ItemRecord } from '../../component/stores.ts';
import { element, html, type Markup } from '../../core/markup.ts';
import { _BulletTypes } from './bulletTypes.ts';
import { shownLabel } from './shownLabel.ts';

export interface BulletFormatOptions extends ComboBoxOptions {
  /** What the field says while a picture is yet to be chosen. */
  pictureText?: string;
  /** Draws the chosen picture into the element of an id. */
  drawPicture?(elementId: string): void;
}

const previewId = 'id-dlg-list-bullet-combo-preview';
const usualFont = 'Arial';

/** The text of an entry, and its symbol in the symbol's own font. */
function face(record: ItemRecord): Markup {
  const { displayValue, symbol, font, value } = record.attributes;
  if (value !== _BulletTypes.symbol) return html`${displayValue}`;
  const { text, family } = shownLabel(String(symbol), String(font || usualFont));
  return html`${displayValue && `${displayValue}: `}<span class="bullet-symbol" style="font-family: ${family}">${text}</span>`;
}

/** The list of bullets: its field shows the symbol or the picture itself. */
export class BulletFormatBox extends ComboBox {
  declare options: BulletFormatOptions;
  #face: HTMLElement | null = null;

  constructor(options: BulletFormatOptions) {
    super({
      ...options,
      editable: false,
      itemTemplate: (record) =>
        html`<li id="${record.get('id')}"><a tabindex="-1" role="menuitemcheckbox" aria-checked="false">${face(record)}</a></li>`,
    });
    this.render();
    this.#face = element(html`<span class="combo-face"></span>`);
    this.cmpEl.prepend(this.#face);
    this.on('selected', () => this.updateFormControl(this.getSelectedRecord()));
  }

  /** Writes what the closed field shows of an entry. */
  updateFormControl(record: ItemRecord | null | undefined): void {
    const place = this.#face;
    if (!place) return;
    const kind = record?.get('value');
    if (!record) place.textContent = '';
    else if (kind === _BulletTypes.newImage) place.textContent = this.options.pictureText ?? '';
    else if (kind === _BulletTypes.image) {
      place.innerHTML = html`${record.get('displayValue')} <span id="${previewId}" class="bullet-preview"></span>`.text;
      this.options.drawPicture?.(previewId);
    } else place.innerHTML = face(record).text;
  }

  /** Chooses a symbol. One that isn't offered comes before the others. */
  selectSymbol(symbol: string, font: string): void {
    const { store } = this;
    const isSame = (record: ItemRecord): boolean => record.get('symbol') === symbol && record.get('font') === font;
    if (!store.models.some(isSame)) {
      const at = store.models.findIndex((record) => record.get('value') === _BulletTypes.symbol);
      store.add({ ...store.models[at]!.attributes, id: undefined, symbol, font }, { at });
    }
    this.selectRecord(store.models.find(isSame));
  }

  override selectRecord(record: ItemRecord | null | undefined): void {
    super.selectRecord(record);
    this.updateFormControl(record);
  }
}
