/*
 * Builds two panels of the file menu and brings back the unit of measurement. SaveAsPanel only
 * announces the chosen format, while SettingsPanel applies a choice at once, with no step to
 * confirm it. A chosen unit goes to Metric and to local storage, from which restoreMetricUnit
 * reads it under the same key.
 */
import { FORMAT } from '#pravik/common/base/codes/fileFormats.ts';
import { BaseView } from '../../../../common/main/lib/component/BaseView.ts';
import { Button } from '../../../../common/main/lib/component/Button.ts';
import { RadioBox } from '../../../../common/main/lib/component/RadioBox.ts';
import { Themes } from '../../../../common/main/lib/controller/Themes.ts';
import { localStorage } from '../../../../common/main/lib/core/localStorage.ts';
import { element, html } from '../../../../common/main/lib/core/markup.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { Metric, type MetricUnit } from '../../../../common/main/lib/util/Metric.ts';

const t = texts('DE.Views.FileMenuPanels', {
  textDownload: 'Download as',
  textPdf: 'PDF document',
  textOwnFormat: '{0} file',
  textSettings: 'Settings',
  strTheme: 'Interface theme',
  strUnit: 'Unit of measurement',
  txtCm: 'Centimeter',
  txtPt: 'Point',
  txtInch: 'Inch',
});

/** The forms in which the person can get the document: "saveas:format" (format). */
export class SaveAsPanel extends BaseView {
  constructor(savedFormat: 'docx' | 'xlsx' | 'pptx') {
    super({ alias: 'FileSaveAs' });
    this.setElement(element(html`<section><h2>${t.textDownload}</h2><div class="file-formats"></div></section>`));
    // The event carries the numeric format code, not its name, so listeners compare it with
    // FORMAT.
    const offer = (format: number, iconCls: string, caption: string): void =>
      new Button({
        parentEl: this.find('.file-formats'),
        cls: 'btn-toolbar x-huge icon-top',
        iconCls,
        caption,
        canFocused: true,
      }).on('click', () => this.fireEvent('saveas:format', [format]));
    offer(FORMAT[savedFormat], 'btn-save', t.textOwnFormat.replace('{0}', savedFormat.toUpperCase()));
    offer(FORMAT.pdf, 'btn-print', t.textPdf);
  }
}

/** What the person likes of the interface. */
export class SettingsPanel extends BaseView {
  constructor() {
    super({ alias: 'FileSettings' });
    this.setElement(
      element(html`<section>
        <h2>${t.textSettings}</h2>
        <fieldset class="file-setting themes"><legend>${t.strTheme}</legend></fieldset>
        <fieldset class="file-setting units"><legend>${t.strUnit}</legend></fieldset>
      </section>`),
    );
    // The group serves twice: as the class of the fieldset to append to and in the shared radio
    // name, which makes the options of one group exclude each other. A change to unchecked is
    // ignored, so only the newly chosen option acts.
    const option = (group: string, labelText: string, checked: boolean, choose: () => void): void => {
      const el = this.find(`.${group}`)!.appendChild(document.createElement('div'));
      new RadioBox({ el, labelText, name: `file-${group}`, checked }).on(
        'change',
        (_field: RadioBox, isChosen: boolean) => isChosen && choose(),
      );
    };
    // The current theme is looked up while the panel is built, and the mark is set from it once.
    for (const [id, { text }] of Themes.map())
      option('themes', text, id === Themes.currentThemeId(), () => Themes.setTheme(id));
    const { cm, pt, inch } = Metric.c_MetricUnits;
    const units: [MetricUnit, string][] = [
      [cm, t.txtCm],
      [pt, t.txtPt],
      [inch, t.txtInch],
    ];
    for (const [unit, text] of units)
      option('units', text, unit === Metric.getCurrentMetric(), () => {
        // The unit is set before the event goes out, so that listeners who ask Metric for it get
        // the new one.
        Metric.setCurrentMetric(unit);
        localStorage.setItem(unitKey, String(unit));
        NotificationCenter.trigger('settings:unitschanged');
      });
  }
}

/**
 * Declared below the class that uses it, which works because the handler runs on a choice, after
 * the module has been evaluated.
 */
const unitKey = 'de-settings-unit';

/** Takes the unit that was chosen last. */
export function restoreMetricUnit(): void {
  const unit = localStorage.getItemAsInt(unitKey, Metric.getDefaultMetric());
  // Storage can hold any number, so one that matches no known unit gives way to the default. No
  // event is fired here, unlike on a choice in the panel.
  const isKnown = Object.values(Metric.c_MetricUnits).some((known) => known === unit);
  Metric.setCurrentMetric(isKnown ? (unit as MetricUnit) : Metric.getDefaultMetric());
}
