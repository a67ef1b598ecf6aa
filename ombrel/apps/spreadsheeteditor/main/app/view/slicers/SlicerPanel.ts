/*
 * Shows the settings of a slicer or a timeline in a side panel and sends each edit to the engine
 * at once. The markup from form has named places, which createDelayedControls fills with controls;
 * showProps then writes the given settings into them. Edits take the other way: a control calls
 * #change with just the settings it stands for, and nothing here writes into the settings object
 * itself. Handlers that need the present state read it from _originalProps.
 */
import type { SlicerSettings } from '#pravik/cell/slicers/slicerSettings.ts';
import { CheckBox } from '../../../../../common/main/lib/component/fields/CheckBox.ts';
import { ComboBox } from '../../../../../common/main/lib/component/fields/ComboBox.ts';
import { InputField } from '../../../../../common/main/lib/component/fields/InputField.ts';
import { html, type Markup } from '../../../../../common/main/lib/core/markup.ts';
import { strings } from '../../../../../common/main/lib/util/strings.ts';
import { PanelBase, row } from '../../../../../common/main/lib/view/settings/PanelBase.ts';
import type { Api } from '../../engine.ts';
import { slicerTexts as t } from './slicerTexts.ts';

const mostColumns = 10;

/** The styles that every workbook has are called by their numbers; others have names of their own. */
function nameOfStyle(name: string): string {
  // Both SlicerStyleDark3 and TimeSlicerStyleDark3 give the kind Dark and the number 3. A name
  // that doesn't match as a whole leaves `kind` undefined and is shown as it is.
  const [, kind, number] = /^(?:Time)?SlicerStyle(Light|Dark|Other)(\d+)$/.exec(name) ?? [];
  return kind ? strings.format(t[`style${kind as 'Light' | 'Dark' | 'Other'}`], number!) : name;
}

/** The settings of a slicer or a timeline. */
export class SlicerPanel extends PanelBase<Api, SlicerSettings> {
  /**
   * This and the other controls are made in createDelayedControls, which has to run before
   * showProps can use them.
   */
  #caption!: InputField;
  #columns!: ComboBox;
  #order!: ComboBox;
  #style!: ComboBox;
  #header!: CheckBox;
  #hidden!: CheckBox;

  constructor() {
    super('SlicerPanel', t.textSlicer);
  }

  protected form(): Markup {
    return html`${row(t.textCaption, 'slicer-caption field')}
      <div class="setting"><span class="slicer-header"></span></div>
      ${row(t.textStyle, 'slicer-style field')}
      <div class="setting-group slicer-own">
        ${row(t.textColumns, 'slicer-columns field')}
        ${row(t.textButtonHeight, 'slicer-height')}
        ${row(t.textOrder, 'slicer-order field')}
        <div class="setting"><span class="slicer-hidden"></span></div>
      </div>
      <section class="slicer-pivots"><h3>${t.textPivots}</h3><div class="pivot-fields"></div></section>`;
  }

  protected createDelayedControls(): void {
    // The lists start empty. Columns and order get their fixed entries further down, while the
    // styles come with the settings and are filled in by showProps.
    const combo = (name: string, ariaLabel: string, apply: (value: string) => void): ComboBox => {
      const box = new ComboBox({ el: this.place(name), ariaLabel, editable: false, takeFocusOnClose: true, data: [] });
      // Values leave the box as text, so a setting that is a number or a boolean is converted by
      // its own `apply`, as with Number(columns).
      box.on('selected', () => apply(String(box.getValue())));
      return this.lock(box);
    };
    const check = (name: string, labelText: string, apply: (isOn: boolean) => void): CheckBox => {
      const box = new CheckBox({ el: this.place(name), labelText });
      box.on('change', () => apply(box.isChecked()));
      return this.lock(box);
    };
    this.#caption = this.lock(
      new InputField({ el: this.place('slicer-caption'), ariaLabel: t.textCaption, allowBlank: true }),
    );
    this.#caption.on('changed:after', () => this.#change({ caption: this.#caption._input.value }));
    this.#header = check('slicer-header', t.textHeader, (hasHeader) => this.#change({ hasHeader }));
    this.#style = combo('slicer-style', t.textStyle, (style) => this.#change({ style }));
    this.#columns = combo('slicer-columns', t.textColumns, (columns) => this.#change({ columns: Number(columns) }));
    this.#columns.setData(
      Array.from({ length: mostColumns }, (_, at) => ({ value: String(at + 1), displayValue: String(at + 1) })),
    );
    // The height is handed over as a function that reads the current settings, and showProps
    // itself has no line for it.
    this.lengthField(
      'slicer-height',
      t.textButtonHeight,
      () => this._originalProps?.rowHeight,
      (rowHeight) => this.#change({ rowHeight }),
    );
    // The boolean is shown as two entries: "down" stands for descending, and showProps maps it
    // back the same way.
    this.#order = combo('slicer-order', t.textOrder, (order) => this.#change({ isDescending: order === 'down' }));
    this.#order.setData([
      { value: 'up', displayValue: t.orderUp },
      { value: 'down', displayValue: t.orderDown },
    ]);
    this.#hidden = check('slicer-hidden', t.textHideEmpty, (hidesEmpty) => this.#change({ hidesEmpty }));
    // Listens on the container, since showProps replaces the checkboxes inside it each time.
    this.place('pivot-fields').addEventListener('change', ({ target }) => {
      const { checked, value } = target as HTMLInputElement;
      const pivots = this._originalProps?.pivots ?? [];
      // The engine gets the whole list with one entry exchanged for a changed copy, so the shown
      // settings stay as they were. A change of the checkbox with value 1 touches just the second
      // pivot table.
      const next = pivots.map((pivot, at) => (at === Number(value) ? { ...pivot, isConnected: checked } : pivot));
      this.#change({ pivots: next });
    });
  }

  /**
   * Without an engine the change is dropped, but complete is called all the same.
   */
  #change(settings: Partial<SlicerSettings>): void {
    this.api?.kwe_changeSlicer(settings);
    this.complete();
  }

  protected showProps(props: SlicerSettings): void {
    const { isTimeline, caption, hasHeader, columns, isDescending, hidesEmpty, style, styles, pivots } = props;
    this.find('h2')!.textContent = isTimeline ? t.textTimeline : t.textSlicer;
    this.#caption.showValue(caption);
    this.#header.setValue(hasHeader, true);
    // The entries are replaced before the value is set, because the value is one of them and the
    // styles can differ from one object to the next.
    this.#style.setData(styles.map((value) => ({ value, displayValue: nameOfStyle(value) })));
    this.#style.setValue(style);
    // Columns, button height, order and the hiding of empty items are for slicers, so a timeline
    // shows none of them.
    this.place('slicer-own').hidden = isTimeline;
    this.#columns.setValue(String(columns));
    this.#order.setValue(isDescending ? 'down' : 'up');
    this.#hidden.setValue(hidesEmpty, true);
    this.place('slicer-pivots').hidden = pivots.length === 0;
    // These checkboxes are plain markup that never went through `lock`, so the locked state has to
    // be written into them here.
    const isLocked = this._state.DisabledControls;
    // One is left always: a slicer of nothing would be none.
    const isLast = pivots.filter(({ isConnected }) => isConnected).length < 2;
    // With one of two pivot tables connected, the count is 1 and isLast is true: the connected one
    // is disabled and the other can be ticked. Once both are connected the count is 2 and either
    // can be unticked.
    this.place('pivot-fields').innerHTML = html`${pivots.map(
      ({ name, sheet, isConnected }, at) =>
        html`<label><input type="checkbox" value="${at}"${isConnected && html` checked`}${(isLocked || (isConnected && isLast)) && html` disabled`}> <span>${name} (${sheet})</span></label>`,
    )}`.text;
    // Hidden rows and the number of pivot tables change the height of the content, so the scroller
    // is told after everything else is in place.
    this.fireEvent('updatescroller');
  }
}
