/*
 * Shows roles with their colours both in the open list and in the closed field. The same markup
 * function draws both, and every way of selecting ends in updateFormControl, which keeps the
 * closed field in step.
 */
import { ComboBox, type ComboBoxOptions } from '../../../../../common/main/lib/component/fields/ComboBox.ts';
import type { ItemRecord } from '../../../../../common/main/lib/component/stores.ts';
import { element, html, type Markup } from '../../../../../common/main/lib/core/markup.ts';

/**
 * The colour comes as hex digits without the sign: FFF2CC becomes #FFF2CC. Without a colour no
 * swatch is made.
 */
const face = (record: ItemRecord): Markup => {
  const { color, displayValue } = record.attributes;
  return html`${color && html`<span class="role-color" style="background: #${color}"></span>`}<span class="role-name">${displayValue}</span>`;
};

/** The list of those who fill in a document, each with a colour of its own. */
export class RoleBox extends ComboBox {
  /**
   * Set only once super() has returned, so the overrides below must not run before that.
   */
  readonly #face = element(html`<span class="combo-face"></span>`);

  constructor(options: ComboBoxOptions) {
    super({
      ...options,
      editable: false,
      itemTemplate: (record) =>
        html`<li id="${record.get('id')}"><a tabindex="-1" role="menuitemcheckbox" aria-checked="false" class="role-item">${face(record)}</a></li>`,
    });
    this.render();
    this.cmpEl.prepend(this.#face);
    this.on('selected', () => this.updateFormControl(this.getSelectedRecord()));
  }

  /** Writes what the closed field shows of an entry. */
  updateFormControl(record: ItemRecord | null | undefined): void {
    this.#face.innerHTML = record ? face(record).text : '';
  }

  override setValue(value: unknown, defValue?: string): void {
    super.setValue(value, defValue);
    // The base class resolves the value first; only then can the selected record be asked for.
    this.updateFormControl(this.getSelectedRecord());
  }

  override selectRecord(record: ItemRecord | null | undefined): void {
    super.selectRecord(record);
    this.updateFormControl(record);
  }
}
