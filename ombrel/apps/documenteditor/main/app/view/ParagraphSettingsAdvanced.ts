/*
 * Shows the settings of the selected paragraphs in a window with several panels and gathers the
 * changes made there. Values come from `original`, where undefined stands for no common value, and
 * the fields write what is changed into `_changedProps`. Line spacing, borders and tab stops are
 * the exception: they are kept apart until `getSettings` merges them, so the result is complete
 * only after that call. Lengths are millimetres in the records and the current unit in the fields;
 * `spinner` and `lengthOf` convert between the two.
 */
import { border_Single } from '#pravik/common/base/codes/borders.ts';
import {
  align_Center,
  align_Justify,
  align_Left,
  align_Right,
  linerule_AtLeast,
  linerule_Auto,
  linerule_Exact,
} from '#pravik/common/base/codes/textFormatting.ts';
import { longestLength, mmPerPoint } from '#pravik/common/base/units.ts';
import { kwe_CColor } from '#pravik/common/format/interface/kwe_CColor.ts';
import { mirroredAlignment } from '#pravik/common/formatting/paragraph/mirroredAlignment.ts';
import {
  bodyTextLevel,
  CBorders,
  kwe_CParagraphInd,
  kwe_CParagraphProperty,
  type kwe_CParagraphSpacing,
  kwe_CTextBorder,
} from '#pravik/word/interface/paragraphRecords.ts';
import { ButtonColored } from '../../../../common/main/lib/component/ButtonColored.ts';
import { CheckBox } from '../../../../common/main/lib/component/fields/CheckBox.ts';
import { ComboBox } from '../../../../common/main/lib/component/fields/ComboBox.ts';
import { MetricSpinner } from '../../../../common/main/lib/component/fields/MetricSpinner.ts';
import { RadioBox } from '../../../../common/main/lib/component/fields/RadioBox.ts';
import type { WindowOptions } from '../../../../common/main/lib/component/Window.ts';
import { html, type Markup } from '../../../../common/main/lib/core/markup.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { Metric } from '../../../../common/main/lib/util/Metric.ts';
import { strings } from '../../../../common/main/lib/util/strings.ts';
import { ThemeColor } from '../../../../common/main/lib/util/ThemeColor.ts';
import { AdvancedSettingsWindow } from '../../../../common/main/lib/view/AdvancedSettingsWindow.ts';
import type { TextEditorApi } from '../engine.ts';
import { borderLines } from './borderLines.ts';
import { TabStops, tabStopsTemplate } from './paragraph/TabStops.ts';
import { paragraphTexts as t } from './paragraph/texts.ts';

export const c_paragraphLinerule = {
  LINERULE_LEAST: linerule_AtLeast,
  LINERULE_AUTO: linerule_Auto,
  LINERULE_EXACT: linerule_Exact,
} as const;
export const c_paragraphSpecial = { NONE_SPECIAL: 0, FIRST_LINE: 1, HANGING: 2 } as const;

/** Half an inch and a quarter, in millimetres. */
const specials = [
  { value: c_paragraphSpecial.NONE_SPECIAL, caption: 'textNoneSpecial', defaultValue: 0 },
  { value: c_paragraphSpecial.FIRST_LINE, caption: 'textFirstLine', defaultValue: 12.7 },
  { value: c_paragraphSpecial.HANGING, caption: 'textHanging', defaultValue: 12.7 },
] as const;

/**
 * In points; 0 takes a border away and is listed with the caption for none.
 */
const borderSizes = [0, 0.5, 1, 1.5, 2.25, 3, 4.5, 6];
/**
 * The letters serve as `data-side` in the preview and as endings of the text keys, the words as
 * property names in the border records. All three have to stay in step.
 */
const sides = { l: 'Left', t: 'Top', r: 'Right', b: 'Bottom' } as const;
type SideLetter = keyof typeof sides;
const letters = Object.keys(sides) as SideLetter[];

/** In points. */
const leastTab = 1;
/**
 * Serves as both bounds for the spacing and position of letters: 1584 points are 22 inches, or
 * 558.8 mm, in either direction.
 */
const longestShift = 1584;
/** How high lines can be: as a multiple, and in millimetres. */
const [leastLines, mostLines] = [0.06, 132];
/**
 * The lower bound for exact lines, 0.7 points, kept in millimetres because it is converted to the
 * current unit when the field is set up.
 */
const leastLineHeight = 0.7 * mmPerPoint;
/** How far a border stands from the lines of text above or below it. */
const borderSpace = mmPerPoint;

/** The effects of which two exclude each other: the setter of each, its partner, and the number of the pair. */
const effects = {
  chStrike: { label: 'strStrike', put: 'put_Strikeout', partner: 'chDoubleStrike', pair: 1, field: 'Strikeout' },
  chDoubleStrike: {
    label: 'strDoubleStrike',
    put: 'put_DStrikeout',
    partner: 'chStrike',
    pair: 1,
    field: 'DStrikeout',
  },
  chSuperscript: {
    label: 'strSuperscript',
    put: 'put_Superscript',
    partner: 'chSubscript',
    pair: 2,
    field: 'Superscript',
  },
  chSubscript: { label: 'strSubscript', put: 'put_Subscript', partner: 'chSuperscript', pair: 2, field: 'Subscript' },
  chSmallCaps: { label: 'strSmallCaps', put: 'put_SmallCaps', partner: 'chAllCaps', pair: 3, field: 'SmallCaps' },
  chAllCaps: { label: 'strAllCaps', put: 'put_AllCaps', partner: 'chSmallCaps', pair: 3, field: 'AllCaps' },
} as const;
type EffectName = keyof typeof effects;

/**
 * Each key is at once a property of the paragraph record and the class of the place in the
 * template where its check box goes.
 */
const flags = {
  KeepLines: 'strKeepLines',
  KeepNext: 'strKeepNext',
  PageBreakBefore: 'strBreakBefore',
  WidowControl: 'strOrphan',
  ContextualSpacing: 'strSomeParagraphSpace',
} as const;
type FlagName = keyof typeof flags;

/** What the engine draws for the dialog. */
type SampleApi = Pick<TextEditorApi, 'SetDrawImagePlaceParagraph'>;

export interface ParagraphSettingsOptions extends WindowOptions {
  api: SampleApi | null;
  /** The formatting of the selected paragraphs. */
  paragraphProps: kwe_CParagraphProperty | null;
  /** Text on slides has no pages to break into, and no borders. */
  isOnSlide?: boolean;
}

/**
 * The class of the slot is how the field finds its place later, through `getChild`. The class with
 * `-label` lets the captions of the indents be changed when the direction does.
 */
const row = (label: string, slot: string): Markup =>
  html`<label class="setting"><span class="${slot}-label">${label}</span><span class="${slot}"></span></label>`;
const panel = (id: string, content: Markup): Markup =>
  html`<section class="settings-panel" id="${id}">${content}</section>`;

const template = (): Markup => html`
  ${panel(
    'id-adv-paragraph-indents',
    html`<div class="setting-columns">
      ${row(t.strAlignment, 'align')}${row(t.strDirection, 'direction')}
      <label class="setting outline-row"><span>${t.strOutline}</span><span class="outline"></span></label><span class="outline-row"></span>
      ${row(t.strIndentsLeftText, 'left')}${row(t.strIndentsRightText, 'right')}
      ${row(t.strIndentsSpecial, 'special-kind')}${row(t.strIndentsAmount, 'special-by')}
      ${row(t.strSpacingBefore, 'before')}${row(t.strSpacingAfter, 'after')}
      ${row(t.strSpacingLine, 'line-rule')}${row(t.strLineValue, 'line')}
    </div><div class="setting-checks"><div class="ContextualSpacing"></div></div>`,
  )}
  ${panel(
    'id-adv-paragraph-line',
    html`<div class="setting-checks">${(['PageBreakBefore', 'KeepLines', 'WidowControl', 'KeepNext'] as const).map(
      (name) => html`<div class="${name}"></div>`,
    )}</div>`,
  )}
  ${panel(
    'id-adv-paragraph-borders',
    html`<div class="setting-columns">${row(t.textBorderLine, 'border-line')}${row(t.textBorderWidth, 'border-size')}${row(t.textBorderColor, 'border-color')}</div>
      <div class="border-preview" role="group" aria-label="${t.strBorders}">
        ${letters.map((letter) => html`<button type="button" data-side="${letter}" aria-label="${t[`textSide_${letter}`]}"></button>`)}<span>${t.textSample}</span>
      </div>`,
  )}
  ${panel(
    'id-adv-paragraph-tabs',
    html`<div class="setting-columns">${row(t.strDefaultTab, 'default-tab')}</div>${tabStopsTemplate()}`,
  )}
  ${panel(
    'id-adv-paragraph-font',
    html`<div class="setting-checks">${Object.keys(effects).map((name) => html`<div class="${name}"></div>`)}</div>
      <div class="setting-columns">${row(t.strCharacterSpacing, 'char-spacing')}<label class="setting char-position-row"><span>${t.strCharacterPosition}</span><span class="char-position"></span></label></div>
      <div id="paragraphadv-font-img" class="font-preview"></div>`,
  )}`;

/** All settings of paragraphs. What was changed, and only that, is the result: `getSettings`. */
export class ParagraphSettingsAdvanced extends AdvancedSettingsWindow {
  readonly api: SampleApi | null;
  readonly _originalProps: kwe_CParagraphProperty | null;
  readonly _changedProps = new kwe_CParagraphProperty();
  /**
   * True while the constructor builds the fields, so that a change of an effect in that time does
   * not redraw the sample.
   */
  _noApply = true;
  /** The pair whose other box is being cleared. */
  checkGroup = 0;
  /**
   * The pending height of lines and its rule. Null means that neither was changed, and
   * `getSettings` then leaves both out.
   */
  Spacing: kwe_CParagraphSpacing | null = null;
  CurSpecial: number = c_paragraphSpecial.NONE_SPECIAL;
  readonly _arrSpecial = specials;
  /**
   * The look that the next click in the preview gives to a side. Choosing another line or size
   * does not touch the sides already drawn.
   */
  readonly BorderSize = { ptValue: 0.5, kind: border_Single as number };
  /**
   * Holds the sides that were clicked and no others. A side that was taken away is present with
   * the value 0, which differs from undefined, a side left as it was.
   */
  readonly ChangedBorders = new CBorders();
  readonly Borders: CBorders;
  chStrike!: CheckBox;
  chDoubleStrike!: CheckBox;
  chSuperscript!: CheckBox;
  chSubscript!: CheckBox;
  chSmallCaps!: CheckBox;
  chAllCaps!: CheckBox;
  cmbLineRule!: ComboBox;
  numLineHeight!: MetricSpinner;
  numSpecialBy!: MetricSpinner;
  btnBorderColor!: ButtonColored;
  private cmbAlign!: ComboBox;
  lblIndentsLeft!: HTMLElement;
  lblIndentsRight!: HTMLElement;
  readonly tabStops: TabStops;

  constructor(options: ParagraphSettingsOptions) {
    super({
      title: t.textTitle,
      contentWidth: 420,
      contentStyle: 'min-height: 352px',
      contentTemplate: template(),
      storageName: 'de-para-settings-adv-category',
      items: [
        { panelId: 'id-adv-paragraph-indents', panelCaption: t.strParagraphIndents },
        ...(options.isOnSlide
          ? []
          : [
              { panelId: 'id-adv-paragraph-line', panelCaption: t.strParagraphLine },
              { panelId: 'id-adv-paragraph-borders', panelCaption: t.strBorders },
            ]),
        { panelId: 'id-adv-paragraph-tabs', panelCaption: t.strTabs },
        { panelId: 'id-adv-paragraph-font', panelCaption: t.strParagraphFont },
      ],
      ...options,
    });
    this.api = options.api;
    this._originalProps = options.paragraphProps;
    this.Borders = new CBorders();
    this.render();
    // The captions have to be found before `makeFields`, since setting up the direction writes
    // into them.
    this.lblIndentsLeft = this.getChild('.left-label')!;
    this.lblIndentsRight = this.getChild('.right-label')!;
    this.makeFields(options.isOnSlide === true);
    this.tabStops = this.makeTabs(options.isOnSlide === true);
    this.makeBorders();
    this.makeEffects();
    // Text on slides has neither an outline, nor letters that are raised by a length.
    if (options.isOnSlide)
      for (const place of this.$window!.querySelectorAll<HTMLElement>(
        '.ContextualSpacing, .outline-row, .char-position-row',
      ))
        place.hidden = true;
    this._noApply = false;
    this.on('close', () => NotificationCenter.trigger('edit:complete', this));
  }

  private get original(): kwe_CParagraphProperty {
    // Without given formatting each call makes a new empty record. Code that writes to it and then
    // uses it has to hold on to one, as `onEffectChange` does.
    return this._originalProps ?? new kwe_CParagraphProperty();
  }

  /**
   * The lowest value is in points, the unit that the field is created with, while the value to
   * show is in millimetres and converted. Undefined leaves the field empty.
   */
  private spinner(slot: string, millimetres: number | undefined, minValue: number): MetricSpinner {
    const isPoints = Metric.getCurrentMetric() === Metric.c_MetricUnits.pt;
    const field = new MetricSpinner({
      el: this.getChild(`.${slot}`),
      defaultUnit: Metric.txtPt,
      step: isPoints ? 1 : 0.1,
      minValue,
      maxValue: 1584,
      width: 110,
    });
    field.setDefaultUnit(Metric.getCurrentMetricName());
    field.setValue(millimetres === undefined ? '' : Metric.fnRecalcFromMM(millimetres), true);
    return field;
  }

  /** In millimetres; an empty field says nothing. */
  private lengthOf(field: MetricSpinner): number | undefined {
    return Metric.fnRecalcToMM(field.getNumberValue() ?? undefined);
  }

  private get changedInd(): kwe_CParagraphInd {
    // The record is made at the first change of an indent, so the result has none as long as
    // nobody touches them.
    if (!this._changedProps.get_Ind()) this._changedProps.put_Ind(new kwe_CParagraphInd());
    return this._changedProps.get_Ind()!;
  }

  private combo(
    slot: string,
    entries: readonly (readonly [value: number, caption: string])[],
    value: unknown,
  ): ComboBox {
    const combo = new ComboBox({
      el: this.getChild(`.${slot}`),
      editable: false,
      data: entries.map(([entry, displayValue]) => ({ value: entry, displayValue })),
    });
    // Without a common value nothing is selected, and the empty box shows that the paragraphs
    // differ.
    if (value !== undefined) combo.setValue(value as number);
    return combo;
  }

  private makeFields(isOnSlide: boolean): void {
    const { Start, Right, FirstLine } = this.original.get_Ind() ?? {};
    this.cmbAlign = this.combo(
      'align',
      [
        [align_Left, t.textAlignLeft],
        [align_Center, t.textAlignCenter],
        [align_Right, t.textAlignRight],
        [align_Justify, t.textAlignJustify],
      ],
      this.original.get_Jc(),
    );
    this.cmbAlign.on('selected', (_combo: ComboBox, { value }: { value: number }) => this._changedProps.put_Jc(value));
    // Levels count from 0 but are shown from 1: value 0 reads as level 1. The number after the
    // last level means body text, which is listed first.
    const levels = Array.from({ length: bodyTextLevel }, (_, level) => {
      return [level, strings.format(t.textOutlineLevel, String(level + 1))] as const;
    });
    const outlines = [[bodyTextLevel, t.textBodyText], ...levels] as const;
    const outline = this.combo('outline', outlines, this.original.OutlineLvl);
    outline.on('selected', (_combo: ComboBox, { value }: { value: number }) =>
      this._changedProps.put_OutlineLvl(value),
    );
    this.makeDirection();
    // Text in documents may reach out into the margins, so indents can be negative there; on
    // slides they start at 0.
    const least = isOnSlide ? 0 : -1584;
    // The paragraphs may differ: each adds what its own first line hangs out by.
    const left = this.spinner('left', Start, least);
    left.on('change', () => {
      const length = this.lengthOf(left);
      if (length === undefined) return;
      this.changedInd.put_Left(length);
      this.changedInd.put_IsStart(true);
    });
    const right = this.spinner('right', Right, least);
    right.on('change', () => this.changedInd.put_Right(this.lengthOf(right)));
    const { HANGING, FIRST_LINE, NONE_SPECIAL } = c_paragraphSpecial;
    // The sign of the first line tells the kind: -12.7 is a hanging indent, shown as "hanging"
    // with the amount 12.7, while 12.7 is a first line that is moved in. If the paragraphs differ
    // this falls to none, though the box stays empty.
    this.CurSpecial = !FirstLine ? NONE_SPECIAL : FirstLine < 0 ? HANGING : FIRST_LINE;
    const special = this.combo(
      'special-kind',
      specials.map(({ value, caption }) => [value, t[caption]] as const),
      FirstLine === undefined ? undefined : this.CurSpecial,
    );
    this.numSpecialBy = this.spinner('special-by', FirstLine === undefined ? undefined : Math.abs(FirstLine), 0);
    special.on('selected', (combo: ComboBox, { value }: { value: number }) => this.onSpecialSelect(combo, { value }));
    // A length typed while the kind is none makes it a first line: 5 mm sets `CurSpecial` and the
    // box, and then `onSpecialSelect` stores 5. Zero must not go that way, since that method would
    // replace it by 12.7. An emptied field records nothing.
    this.numSpecialBy.on('change', () => {
      const amount = this.lengthOf(this.numSpecialBy);
      if (amount === undefined) return;
      if (this.CurSpecial === NONE_SPECIAL && amount > 0) {
        this.CurSpecial = FIRST_LINE;
        special.setValue(FIRST_LINE);
      }
      // Who takes the length away wants none, not the usual one.
      if (amount === 0) this.putFirstLine(0);
      else this.onSpecialSelect(special, { value: this.CurSpecial });
    });
    this.makeSpacing(isOnSlide);
    for (const name of Object.keys(flags) as FlagName[]) {
      const value = this.original[name];
      const check = new CheckBox({
        el: this.getChild(`.${name}`),
        labelText: t[flags[name]],
        value: value ?? 'indeterminate',
      });
      // Written on a change only, so a box that stays indeterminate leaves its property undefined
      // and the paragraphs keep their different values.
      check.on('change', (_field: CheckBox, state: string) => {
        this._changedProps[name] = state === 'checked';
      });
    }
  }

  private makeDirection(): void {
    const slot = this.getChild('.direction')!;
    // Paragraphs that differ are shown as neither: a press on either then counts.
    const shown = this.original.get_RtlDirection();
    for (const [value, labelText] of [
      [false, t.textDirLtr],
      [true, t.textDirRtl],
    ] as const) {
      const el = slot.appendChild(document.createElement('span'));
      // The name holds the id of this window, so the two buttons form a group of their own even if
      // another such window exists.
      const radio = new RadioBox({ el, labelText, name: `direction-${this.cid}`, checked: value === shown });
      // The direction travels with the button, because `onTextDirChange` learns just which field
      // has changed.
      radio.options = { ...radio.options, value } as typeof radio.options;
      radio.on('change', (field: RadioBox, newValue: boolean) => this.onTextDirChange(field, newValue));
    }
    this.labelIndents(shown === true);
  }

  onTextDirChange(field: RadioBox, newValue: boolean, _eOpts?: unknown): void {
    // The button that loses its mark can report a change as well; the one that gains it is what
    // counts.
    if (!newValue) return;
    const isRtl = (field.options as { value?: boolean }).value === true;
    this._changedProps.kwe_putRtlDirection(isRtl);
    this.labelIndents(isRtl);
    const { Jc, RtlDirection = false } = this.original;
    // An alignment that was picked in this window stays, and one that differs between the
    // paragraphs cannot be mirrored.
    if (Jc === undefined || this._changedProps.get_Jc() !== undefined) return;
    // The text goes to the other side with its beginning.
    this.cmbAlign.setValue(isRtl === RtlDirection ? Jc : mirroredAlignment(Jc));
  }

  private labelIndents(isRtl: boolean): void {
    this.lblIndentsLeft.textContent = isRtl ? t.strIndentsSpacingBefore : t.strIndentsLeftText;
    this.lblIndentsRight.textContent = isRtl ? t.strIndentsSpacingAfter : t.strIndentsRightText;
  }

  onSpecialSelect(_combo: ComboBox, { value }: { value: number }): void {
    // The kind is remembered first, as later changes of the amount rely on it. Hanging with an
    // empty or zero amount takes 12.7 and stores -12.7; with 5 mm in the field it stores -5. None
    // sets the field to 0, finds 0 as its usual amount and stores 0. The value has to be one of
    // `specials`.
    this.CurSpecial = value;
    if (value === c_paragraphSpecial.NONE_SPECIAL) this.numSpecialBy.setValue(0, true);
    let amount = this.lengthOf(this.numSpecialBy);
    if (!amount) {
      amount = this._arrSpecial.find((kind) => kind.value === value)!.defaultValue;
      this.numSpecialBy.setValue(Metric.fnRecalcFromMM(amount), true);
    }
    this.putFirstLine(value === c_paragraphSpecial.HANGING ? -amount : amount);
  }

  private putFirstLine(length: number): void {
    this.changedInd.put_FirstLine(length);
    this.changedInd.put_IsStart(true);
  }

  private makeTabs(isOnSlide: boolean): TabStops {
    const { Tabs, DefaultTab } = this.original;
    // At least one point, because default stops that lie at a distance of 0 would never move the
    // text on.
    const defaultTab = this.spinner('default-tab', DefaultTab, leastTab);
    defaultTab.on('change', () => this._changedProps.put_DefaultTab(this.lengthOf(defaultTab)));
    return new TabStops({
      place: (name) => this.getChild(`.${name}`)!,
      original: Tabs,
      hasLeaders: !isOnSlide,
      numTab: this.spinner('tab-position', 0, 0),
    });
  }

  // Spacing

  private makeSpacing(isOnSlide: boolean): void {
    const { Before, After, Line, LineRule } = this.original.get_Spacing();
    const before = this.spinner('before', Before, 0);
    // The space before and after goes straight into the result, unlike the height of lines, which
    // waits in `Spacing`.
    before.on('change', () => this._changedProps.get_Spacing().put_Before(this.lengthOf(before)));
    const after = this.spinner('after', After, 0);
    after.on('change', () => this._changedProps.get_Spacing().put_After(this.lengthOf(after)));
    const { LINERULE_LEAST, LINERULE_AUTO, LINERULE_EXACT } = c_paragraphLinerule;
    this.cmbLineRule = this.combo(
      'line-rule',
      [
        [LINERULE_AUTO, t.textAuto],
        // Files of slides know no least height.
        ...(isOnSlide ? [] : [[LINERULE_LEAST, t.textAtLeast] as const]),
        [LINERULE_EXACT, t.textExact],
      ],
      LineRule,
    );
    this.numLineHeight = this.spinner('line', undefined, 0);
    // The unit, bounds and value are set before the handler is attached, so showing the original
    // height records no change.
    this.showLineUnit(LineRule ?? LINERULE_AUTO, Line);
    this.numLineHeight.on('change', (field: MetricSpinner) => this.onNumLineHeightChange(field));
    // Tells whether the number in the field counts lines or is a length. It has to follow the
    // rule, for the two cannot be converted into each other.
    let isCounted = LineRule === undefined || LineRule === LINERULE_AUTO;
    this.cmbLineRule.on('selected', (_combo: ComboBox, { value }: { value: number }) => {
      const isLines = value === LINERULE_AUTO;
      // A length is one for the other rule, too.
      const shown = isLines ? this.numLineHeight.getNumberValue() : this.lengthOf(this.numLineHeight);
      this.showLineUnit(value, (isLines === isCounted ? shown : null) ?? (isLines ? 1 : 5));
      isCounted = isLines;
      this.onNumLineHeightChange(this.numLineHeight);
    });
  }

  /** Lines are counted; the other rules take a length. */
  private showLineUnit(rule: number, value: number | undefined): void {
    const isLines = rule === c_paragraphLinerule.LINERULE_AUTO;
    const field = this.numLineHeight;
    field.setDefaultUnit(isLines ? '' : Metric.getCurrentMetricName());
    field.setStep(isLines ? 0.05 : 0.1);
    // Exact lines without any height would hide the text.
    const isNone = rule === c_paragraphLinerule.LINERULE_LEAST;
    field.setMinValue(isNone ? 0 : isLines ? leastLines : Metric.fnRecalcFromMM(leastLineHeight));
    field.setMaxValue(isLines ? mostLines : Metric.fnRecalcFromMM(longestLength));
    field.setValue(value === undefined ? '' : isLines ? value : Metric.fnRecalcFromMM(value), true);
  }

  onNumLineHeightChange(field: MetricSpinner, _newValue?: string, _oldValue?: string, _eOpts?: unknown): void {
    // As long as no rule is chosen the number could be lines or a length, so it is not recorded.
    if (this.cmbLineRule.getRawValue() === '') return;
    const value = field.getNumberValue();
    // Emptying the field withdraws the change of both the height and the rule.
    if (value === null) {
      this.Spacing = null;
      return;
    }
    this.Spacing ??= this.original.get_Spacing();
    const rule = Number(this.cmbLineRule.getValue());
    this.Spacing.put_Line(rule === c_paragraphLinerule.LINERULE_AUTO ? value : Metric.fnRecalcToMM(value));
    this.Spacing.put_LineRule(rule);
  }

  // Borders

  private makeBorders(): void {
    // The first side that has a border record, in the order left, top, right, bottom, decides
    // which line is preselected.
    const [shownSide] = letters.flatMap((letter) => this.original.get_Brd()?.[sides[letter]] ?? []);
    this.BorderSize.kind = shownSide?.Kind ?? border_Single;
    this.combo('border-line', borderLines, this.BorderSize.kind).on(
      'selected',
      (_combo: ComboBox, { value }: { value: number }) => {
        this.BorderSize.kind = value;
      },
    );
    const size = this.combo(
      'border-size',
      borderSizes.map((value) => [value, value ? `${value} ${Metric.txtPt}` : t.textNoneSpecial] as const),
      this.BorderSize.ptValue,
    );
    size.on('selected', (_combo: ComboBox, { value }: { value: number }) => {
      this.BorderSize.ptValue = value;
    });
    this.btnBorderColor = new ButtonColored({
      parentEl: this.getChild('.border-color'),
      cls: 'btn-toolbar btn-color',
      colorLine: 'box',
      menu: true,
      auto: true,
      color: 'auto',
      canFocused: true,
      ariaLabel: t.textBorderColor,
    });
    const preview = this.getChild('.border-preview')!;
    const original = this.original.get_Brd();
    for (const letter of letters) {
      this.Borders[sides[letter]] = original?.[sides[letter]];
      const button = preview.querySelector<HTMLElement>(`[data-side="${letter}"]`)!;
      button.addEventListener('click', () => {
        // A click switches a side: a visible border goes, a missing one comes with the chosen
        // look. Giving a visible border another look therefore takes two clicks.
        const isShown = Boolean(this.Borders[sides[letter]]?.get_Value());
        this._UpdateTableBordersStyle(preview, letter, isShown ? 0 : 1, null, this.Borders);
        this.showBorders();
      });
    }
    this.showBorders();
  }

  private showBorders(): void {
    for (const letter of letters) {
      const border = this.Borders[sides[letter]];
      const color = border?.get_Color();
      const button = this.getChild(`[data-side="${letter}"]`)!;
      button.classList.toggle('on', Boolean(border?.get_Value()));
      // An automatic colour is left to the style sheet, as an empty string removes the one set
      // here.
      button.style.color = color && !color.auto ? `#${ThemeColor.getHexColor(color.r, color.g, color.b)}` : '';
      // The size in points is used as pixels, with 1 as the least: 0.5 points draw 1 pixel, 3
      // points draw 3.
      button.style.setProperty('--line', `${Math.max(1, (border?.get_Size() ?? 0) / mmPerPoint)}px`);
    }
  }

  /**
   * Changes the given record in place and returns it; a new one is made only if there is none. A
   * size of 0 counts as not visible.
   */
  _UpdateBorderStyle(border: kwe_CTextBorder | null | undefined, visible: boolean): kwe_CTextBorder {
    const side = border ?? new kwe_CTextBorder();
    if (!visible || this.BorderSize.ptValue <= 0) {
      side.put_Color(new kwe_CColor());
      side.put_Value(0);
      return side;
    }
    side.put_Value(1);
    side.put_Kind(this.BorderSize.kind);
    // Points into millimetres: 0.5 points become about 0.176 mm.
    side.put_Size((this.BorderSize.ptValue * 25.4) / 72);
    // A border that already has a distance to the text keeps it.
    if (side.get_Space() === undefined) side.put_Space(borderSpace);
    let color = new kwe_CColor();
    if (this.btnBorderColor.isAutoColor()) color.put_auto(true);
    else color = ThemeColor.getRgbColor(this.btnBorderColor.color ?? '000000');
    side.put_Color(color);
    return side;
  }

  /** The sides that were clicked in the preview take the chosen look, or lose their border when the size is 0. */
  _UpdateTableBordersStyle(_ct: unknown, border: string, size: number, _color: unknown, destination: CBorders): void {
    for (const letter of ['l', 't', 'r', 'b'] as const) {
      if (!border.includes(letter)) continue;
      const side = sides[letter];
      // Has to be found out before `_UpdateBorderStyle`, which sets the value and would make each
      // border look like an old one.
      const isNew = size > 0 && !destination[side]?.get_Value();
      const made = this._UpdateBorderStyle(destination[side], size > 0);
      // A border that was not there before starts with the usual distance, 4 points at the left
      // and right and 1 above and below, whatever its record said.
      if (isNew) made.put_Space(letter === 'l' || letter === 'r' ? 4 * borderSpace : borderSpace);
      destination[side] = made;
      // A new record and not `made` itself, because later clicks change that one in place.
      this.ChangedBorders[side] = new kwe_CTextBorder(made);
    }
  }

  // Font effects

  private makeEffects(): void {
    for (const name of Object.keys(effects) as EffectName[]) {
      const { label, field } = effects[name];
      const value = this.original[field];
      const check = new CheckBox({
        el: this.getChild(`.${name}`),
        labelText: t[label],
        value: value ?? 'indeterminate',
      });
      // Kept under its name, since `onEffectChange` looks up the box and its partner that way.
      this[name] = check;
      check.on('change', () => this.onEffectChange(name));
    }
    const { TextSpacing, Position } = this.original;
    const spacing = this.spinner('char-spacing', TextSpacing, -longestShift);
    spacing.on('change', () => this._changedProps.put_TextSpacing(this.lengthOf(spacing)));
    const position = this.spinner('char-position', Position, -longestShift);
    position.on('change', () => this._changedProps.put_Position(this.lengthOf(position)));
    // The first drawing of the sample; the id is that of the place in the template. Later ones
    // come from `onEffectChange`.
    this.api?.SetDrawImagePlaceParagraph('paragraphadv-font-img', this.original);
  }

  onStrikeChange = (): void => this.onEffectChange('chStrike');
  onDoubleStrikeChange = (): void => this.onEffectChange('chDoubleStrike');
  onSuperscriptChange = (): void => this.onEffectChange('chSuperscript');
  onSubscriptChange = (): void => this.onEffectChange('chSubscript');
  onSmallCapsChange = (): void => this.onEffectChange('chSmallCaps');
  onAllCapsChange = (): void => this.onEffectChange('chAllCaps');

  /** A ticked effect takes the other one of its pair away. */
  private onEffectChange(name: EffectName): void {
    // Ticking strikeout while double strikeout is ticked stores true for the first and sets
    // `checkGroup` to 1. Clearing the partner may bring this method in again, which sees its own
    // pair and stores nothing. Back in the first call, false is stored for the partner.
    const { put, partner, pair } = effects[name];
    const other = effects[partner];
    const isChecked = this[name].getValue() === 'checked';
    if (this.checkGroup !== pair) this._changedProps[put](isChecked);
    this.checkGroup = 0;
    if (isChecked) {
      this.checkGroup = pair;
      this[partner].setValue(false);
      this._changedProps[other.put](false);
      // Needed even after the partner has reset it: a partner that was clear already may report no
      // change, and the next real one would then be ignored.
      this.checkGroup = 0;
    }
    if (this._noApply || !this.api) return;
    const record = this.original;
    // The sample is drawn from the original with this pair written into it, so the rest of the
    // formatting stays as it was. A partner in the indeterminate state counts as off.
    record[put](isChecked);
    record[other.put](this[partner].getValue() === 'checked');
    this.api.SetDrawImagePlaceParagraph('paragraphadv-font-img', record);
  }

  /** What was changed, to be applied. */
  getSettings(): kwe_CParagraphProperty {
    if (this.Spacing) {
      // Just these two are copied. `Spacing` starts from the original, so its space before and
      // after would otherwise pass for changes.
      const { Line, LineRule } = this.Spacing;
      Object.assign(this._changedProps.get_Spacing(), { Line, LineRule });
    }
    const changed = this.tabStops.takeChanges();
    if (changed) this._changedProps.put_Tabs(changed);
    // Borders are handed over only if a side was clicked; the sides that were not stay undefined
    // in the record.
    if (letters.some((letter) => this.ChangedBorders[sides[letter]])) this._changedProps.put_Brd(this.ChangedBorders);
    return this._changedProps;
  }
}
