/*
 * Fills a settings place with a list of regions, two fields for separators and an example of a
 * number and a date. The choice is read once into chosen, and every edit goes through change,
 * which merges it, passes it to chooseCulture, redraws the example and tells the caller. A new
 * region clears both separators, so that its own ones count again.
 */
import { g_oDefaultCultureInfo } from '#pravik/common/numbers/culture.ts';
import type { CultureInfo } from '#pravik/common/numbers/cultureTable.ts';
import { ComboBox } from '../../../../../common/main/lib/component/fields/ComboBox.ts';
import { InputField } from '../../../../../common/main/lib/component/fields/InputField.ts';
import { chooseCulture, readCulture } from '../../../../../common/main/lib/controller/culture.ts';
import type { FrameApi } from '../../../../../common/main/lib/core/engine.ts';
import { element, html } from '../../../../../common/main/lib/core/markup.ts';
import { LanguageInfo } from '../../../../../common/main/lib/util/LanguageInfo.ts';
import { texts } from '../../../../../common/main/lib/util/Locale.ts';

const t = texts('DE.Views.RegionSetting', {
  txtRegion: 'Region',
  txtRegionOfHost: 'As usual here',
  txtDecimal: 'Decimal separator',
  txtGroup: 'Thousands separator',
});

/** A number and a date as people of the culture write them. */
function exampleOf({ ShortDatePattern, DateSeparator, ...culture }: CultureInfo): string {
  // Each digit of the pattern picks a part by its index: "135" with a dot gives 31.12.2024, "205"
  // with a slash gives 12/31/2024. Day 31 can't be mistaken for a month, so the order is plain to
  // see.
  const parts = ['31', '31', '12', '12', '24', '2024'];
  const date = Array.from(ShortDatePattern, (code) => parts[Number(code)]).join(DateSeparator);
  return `1${culture.NumberGroupSeparator}234${culture.NumberDecimalSeparator}5 · ${date}`;
}

/** The region, and separators of the person's own. */
export function fillRegion(place: HTMLElement, _api: FrameApi, onApplied: () => void): void {
  const chosen = readCulture();
  // The example comes after chooseCulture because it is drawn from the default culture, not from
  // chosen.
  const change = (changes: Partial<typeof chosen>): void => {
    Object.assign(chosen, changes);
    chooseCulture(chosen);
    showExample();
    onApplied();
  };
  const box = element(html`<div class="region-setting">
    <div class="region"></div><p class="region-example" role="status"></p>
    <div class="separators"><label>${t.txtDecimal}<span class="decimal"></span></label><label>${t.txtGroup}<span class="group"></span></label></div>
  </div>`);
  place.append(box);
  const find = (selector: string): HTMLElement => box.querySelector<HTMLElement>(selector)!;
  const showExample = (): void => {
    find('.region-example').textContent = exampleOf(g_oDefaultCultureInfo);
  };
  const regions = LanguageInfo.getRegionalData().map(({ value, displayValue }) => ({ value, displayValue }));
  // The list uses 0 for no region of one's own, while chosen keeps null; the two are converted on
  // the way in and out.
  const field = new ComboBox({
    el: find('.region'),
    editable: false,
    search: true,
    menuStyle: 'max-height: 280px;',
    takeFocusOnClose: true,
    ariaLabel: t.txtRegion,
    data: [{ value: 0, displayValue: t.txtRegionOfHost }, ...regions],
  });
  field.setValue(chosen.region ?? 0);
  field.on('selected', (_field: ComboBox, { value }: { value: number }) =>
    change({ region: value || null, decimal: '', group: '' }),
  );
  // This only empties the fields on the screen; the handler above has already cleared the stored
  // signs. It can name separators, defined below, because it runs on a later choice.
  field.on('selected', () => {
    for (const one of Object.values(separators)) one.setValue('');
  });
  const separator = (name: 'decimal' | 'group', ariaLabel: string): InputField => {
    const input = new InputField({ el: find(`.${name}`), ariaLabel, maxLength: 1, value: chosen[name] });
    // With "," stored for decimals, a "," typed for thousands is refused, and the field goes back
    // to its former sign. Plus and minus are refused as well. An empty value passes and removes
    // the person's own sign.
    input.on('changed:after', (_field: InputField, value: string) => {
      const other = chosen[name === 'decimal' ? 'group' : 'decimal'];
      // One sign can't mean both; digits and letters mean themselves.
      if (value && (value === other || /[\p{L}\d+-]/u.test(value))) input.setValue(chosen[name]);
      else change({ [name]: value });
    });
    return input;
  };
  const separators = { decimal: separator('decimal', t.txtDecimal), group: separator('group', t.txtGroup) };
  showExample();
}
