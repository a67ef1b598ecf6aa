/*
 * Offers a toolbar switch for the rulers and keeps the choice in local storage. The switch, the
 * width of the window, the unit of measurement and the start of the application all lead to
 * #show(), which works out the whole state anew and gives it to the editor. The pressed button
 * holds the user's wish, while a phone-sized window overrides it without changing it.
 */
import { c_oKweDocumentUnits } from '#pravik/common/view/rulers/rulerCodes.ts';
import { phoneWidth } from '../../../../common/main/app/view/Viewport.ts';
import type { Button } from '../../../../common/main/lib/component/Button.ts';
import { addIcons } from '../../../../common/main/lib/component/icons/sprite.ts';
import { loadPart } from '../../../../common/main/lib/component/loadPart.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import { localStorage } from '../../../../common/main/lib/core/localStorage.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { Metric } from '../../../../common/main/lib/util/Metric.ts';
import type { TextEditorApi } from '../engine.ts';

declare module '../../../../common/main/lib/core/Application.ts' {
  interface ApplicationControllers {
    Rulers: Rulers;
  }
}

const t = texts('DE.Controllers.Rulers', {
  capRulers: 'Rulers',
  tipRulers: 'Show the rulers above the pages and beside them',
  tipTabStops: 'Tab stops that a click on the ruler sets: left, center or right',
});

const { cm, pt, inch } = Metric.c_MetricUnits;
/**
 * Translates the units of the interface into those the editor's rulers expect; a metric missing
 * here would leave the rulers without a unit.
 */
const units = {
  [cm]: c_oKweDocumentUnits.Millimeter,
  [pt]: c_oKweDocumentUnits.Point,
  [inch]: c_oKweDocumentUnits.Inch,
} as const;

/** The switch for the rulers. Small screens have no room for them. */
export class Rulers extends Controller {
  api: TextEditorApi | null = null;
  #button!: Button;
  readonly #key = `${localStorage.getPrefix()}rulers`;

  override onLaunch(): void {
    addIcons({ 'btn-rulers': { line: 'M3.5 3.5h13v4h-9v9h-4z', accent: 'M10 3.5v2M13 3.5v2M3.5 10h2M3.5 13h2' } });
    const application = this.getApplication();
    const options = { cls: 'btn-toolbar x-huge icon-top', caption: t.capRulers, enableToggle: true };
    this.#button = application
      .getController('Toolbar')!
      .toolbar.addButton('rulers', 'btn-rulers', t.tipRulers, options);
    // The stored choice is restored before the listener is attached, so it is not written back and
    // does not draw rulers too early.
    this.#button.toggle(localStorage.getBool(this.#key), true);
    this.#button.on('toggle', (_button: Button, isOn: boolean) => {
      localStorage.setBool(this.#key, isOn);
      this.#show();
      NotificationCenter.trigger('edit:complete');
    });
    phoneWidth.addEventListener('change', () => this.#show());
    NotificationCenter.on('settings:unitschanged', () => this.#show());
  }

  setApi(api: TextEditorApi): this {
    this.api = api;
    api.kwe_registerCallback('kwe_onParagraphSettings', () =>
      this.getApplication().getController('Toolbar')!.toolbar.fireEvent('paragraph:settings'),
    );
    // The first drawing waits until the application is ready, although the api is already known
    // here.
    NotificationCenter.on('app:ready', () => this.#show());
    return this;
  }

  #show(): void {
    // With the button pressed on a phone, isShown is false and settings are null, which takes the
    // rulers away. When the window widens, the button is still pressed and the rulers return.
    const isShown = this.#button.pressed && !phoneWidth.matches;
    this.#button.setVisible(!phoneWidth.matches);
    const settings = isShown ? { units: units[Metric.getCurrentMetric()], tabsHint: t.tipTabStops } : null;
    void loadPart(async () => this.api?.kwe_showRulers(settings)).then((part) => {
      // Null from loadPart means the rulers did not come, so the button is released to match what
      // is on the screen.
      if (part === null) this.#button.toggle(false, true);
    });
  }
}
