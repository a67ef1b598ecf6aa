import { hasSameContent } from '#pravik/common/base/hasSameContent.ts';
import type { kwe_CColor } from '#pravik/common/format/interface/kwe_CColor.ts';
import { BaseView } from '../../component/BaseView.ts';
import { Button, type ButtonOptions } from '../../component/Button.ts';
import { ButtonColored } from '../../component/ButtonColored.ts';
import { MetricSpinner } from '../../component/fields/MetricSpinner.ts';
import type { Menu } from '../../component/menus/Menu.ts';
import type { ObjectPanel } from '../../controller/frameParts.ts';
import type { FrameApi } from '../../core/engine.ts';
import { element, html, type Markup } from '../../core/markup.ts';
import { longestSide } from '../../util/lengths.ts';
import { Metric } from '../../util/Metric.ts';
import { type PaletteColor, ThemeColor } from '../../util/ThemeColor.ts';
import { advancedTexts } from '../advanced/texts.ts';
import { themePalette, toPalette } from './colors.ts';
import { DragPreview, type PreviewHistory } from './DragPreview.ts';
import { panelTexts as t } from './texts.ts';

/** What panels ask of the engine, whatever they show. */
export interface PanelApi extends FrameApi, PreviewHistory {
  kwe_getThemeColors(): kwe_CColor[];
}

/** A control that can be locked. */
export interface PanelControl {
  setDisabled(isDisabled: boolean): void;
}

/** A row of a panel: a name, and the place of a control. */
export const row = (caption: string, name: string, cls = ''): Markup =>
  html`<div class="setting ${cls}"><span>${caption}</span><span class="${name}"></span></div>`;

/**
 * The settings of a kind of selected object. Its controls are made when it is first shown. It fires "editcomplete" after each
 * change, "updatescroller" when it is higher or lower, and "panel:close".
 */
export abstract class PanelBase<Api extends PanelApi, Props extends object> extends BaseView implements ObjectPanel {
  api: Api | null = null;
  _initSettings = true;
  /** What is selected, as the engine told it last. */
  _originalProps: Props | null = null;
  readonly _state = { DisabledControls: false };
  readonly lockedControls: PanelControl[] = [];
  /** The fields of lengths, which follow the display unit. */
  readonly spinners: MetricSpinner[] = [];
  readonly preview = new DragPreview(() => this.api);
  readonly #lengths: (() => void)[] = [];
  /** What the controls show, and of which state of the document; null once somebody has touched them. */
  #shown: { readonly props: Props; readonly changeCount: number } | null = null;
  /** The arrow keys change a number: they stay with its field, or the next one would move what is selected. */
  #isStepping = false;

  constructor(alias: string, title: string) {
    super({ alias });
    this.setElement(
      element(html`<div class="settings-panel">
        <div class="panel-header"><h2>${title}</h2><span class="panel-close"></span></div>
        <div class="settings-form"></div>
      </div>`),
    );
    for (const type of ['pointerdown', 'keydown', 'input', 'change'])
      this.el.addEventListener(type, () => (this.#shown = null), true);
    this.el.addEventListener('pointerdown', () => (this.#isStepping = false), true);
    this.el.addEventListener(
      'keydown',
      ({ key }) => {
        const isDone = this.#isStepping && key === 'Enter';
        this.#isStepping = key.startsWith('Arrow');
        if (isDone) this.complete();
      },
      true,
    );
  }

  /** The rows of the panel. */
  protected abstract form(): Markup;
  /** Fills the rows with controls. */
  protected abstract createDelayedControls(): void;
  /** Shows what is selected. */
  protected abstract showProps(props: Props): void;

  setApi(api: Api): this {
    this.api = api;
    return this;
  }

  createDelayedElements(): void {
    if (!this._initSettings) return;
    this._initSettings = false;
    this.place('settings-form').innerHTML = this.form().text;
    const close = { cls: 'btn-toolbar', iconCls: 'btn-close', hint: t.textClose };
    new Button({ parentEl: this.place('panel-close'), ...close }).on('click', () => this.fireEvent('panel:close'));
    this.createDelayedControls();
    this.updateMetricUnit();
  }

  /** It shows the document as it is, for as long as the same things are selected. */
  get isUpToDate(): boolean {
    return this.#shown !== null && this.#shown.changeCount === this.api?.changeCount;
  }

  ChangeSettings(props: Props | null): void {
    this.createDelayedElements();
    const { changeCount = 0 } = this.api ?? {};
    const shown = this.#shown;
    this.#shown = null;
    if (!props) {
      this.preview.end();
      return;
    }
    this._originalProps = props;
    // What is being dragged is ahead of what the engine tells.
    if (this.preview.isOpen) return;
    this.#shown = { props, changeCount };
    // The cursor moves on and on, mostly within the same things.
    if (shown?.changeCount === changeCount && hasSameContent(shown.props, props)) return;
    this.showProps(props);
    for (const show of this.#lengths) show();
  }

  updateMetricUnit(): void {
    const isPoints = Metric.getCurrentMetric() === Metric.c_MetricUnits.pt;
    for (const spinner of this.spinners) {
      spinner.setDefaultUnit(Metric.getCurrentMetricName());
      spinner.setStep(isPoints ? 1 : 0.1);
    }
    for (const show of this.#lengths) show();
  }

  disableControls(disable: boolean): void {
    if (this._initSettings || disable === this._state.DisabledControls) return;
    this._state.DisabledControls = disable;
    for (const control of this.lockedControls) control.setDisabled(disable);
    // Some controls depend on what is selected, too.
    if (this._originalProps && !this.preview.isOpen) this.showProps(this._originalProps);
  }

  /** A change is made: the keys go back to the document. */
  complete(): void {
    if (!this.#isStepping) this.fireEvent('editcomplete', [this]);
  }

  // Controls

  place(name: string): HTMLElement {
    return this.find(`.${name}`)!;
  }

  lock<Control extends PanelControl>(control: Control): Control {
    this.lockedControls.push(control);
    if (this._state.DisabledControls) control.setDisabled(true);
    return control;
  }

  /** Ends the panel with a link to the dialog that holds what it has no room for. */
  linkAdvanced(open: (api: Api) => void): void {
    const link = element<HTMLButtonElement>(
      html`<button type="button" class="link">${advancedTexts.textAdvanced}</button>`,
    );
    const place = element(html`<div class="setting"></div>`);
    place.append(link);
    this.place('settings-form').append(place);
    link.addEventListener('click', () => {
      if (this.api) open(this.api);
    });
    this.lock({ setDisabled: (isDisabled) => (link.disabled = isDisabled) });
  }

  button(name: string, options: ButtonOptions): Button {
    return this.lock(new Button({ parentEl: this.place(name), cls: 'btn-toolbar', ...options }));
  }

  /**
   * A field for a length, which `read` answers in millimetres and `apply` takes so. Where lengths differ it is empty, and
   * its buttons start from the first of them.
   */
  lengthField(
    name: string,
    ariaLabel: string,
    read: () => number | null | undefined,
    apply: (length: number) => void,
    { maxValue = longestSide, readFirst = read }: { maxValue?: number; readFirst?: typeof read } = {},
  ): MetricSpinner {
    const range = { defaultUnit: 'mm', minValue: 0, maxValue };
    const spinner = new MetricSpinner({ el: this.place(name), ...range, ariaLabel });
    const show = (): void => {
      const length = read() ?? null;
      if (length === null) spinner.options.defaultValue = Metric.fnRecalcFromMM(readFirst() ?? 0);
      spinner.setValue(length === null ? '' : Metric.fnRecalcFromMM(length), true);
    };
    spinner.on('change', () => {
      const value = spinner.getNumberValue();
      if (value === null) show();
      else apply(Metric.fnRecalcToMM(value));
      this.complete();
    });
    this.#lengths.push(show);
    this.spinners.push(spinner);
    return this.lock(spinner);
  }

  /** A button that shows a colour and opens a palette, which has the colours that the theme has at the moment. */
  colorButton(
    name: string,
    hint: string,
    apply: (color: PaletteColor) => void,
    palette: { transparent?: boolean } = {},
  ): ButtonColored {
    const look = { cls: 'btn-toolbar btn-color', colorLine: 'box' as const, color: 'transparent' };
    const options = { ...look, hint, menu: true, palette, eyedropper: true };
    const button = new ButtonColored({ parentEl: this.place(name), ...options });
    const menu = button.menu as Menu;
    menu.on('show:before', () => button.updateColors(themePalette(this.api?.kwe_getThemeColors() ?? [])));
    const choose = (color: PaletteColor): void => {
      apply(color);
      this.complete();
    };
    button.on('color:select', (_button: ButtonColored, color: PaletteColor) => choose(color));
    menu.on('eyedropper:start', () =>
      this.api?.kwe_startEyedropper((r, g, b) => {
        if (r === undefined || g === undefined || b === undefined) return;
        const color = ThemeColor.getHexColor(r, g, b);
        button.colorPicker?.setCustomColor(`#${color}`);
        button.setColor(color);
        choose(color);
      }),
    );
    return this.lock(button);
  }
}

/** Shows a colour on its button; none where the selected objects have different ones. */
export const showColor = (button: ButtonColored, color: kwe_CColor | null | undefined): void =>
  button.setColor(color ? toPalette(color) : 'transparent');
