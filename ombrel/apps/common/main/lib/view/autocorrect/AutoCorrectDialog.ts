import type { TypingCorrections } from '#pravik/common/api/typingCorrections.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import { CheckBox, type CheckState } from '../../component/CheckBox.ts';
import { ComboBox } from '../../component/ComboBox.ts';
import { localStorage } from '../../core/localStorage.ts';
import { html } from '../../core/markup.ts';
import { Common } from '../../core/namespaces.ts';
import { LanguageInfo } from '../../util/LanguageInfo.ts';
import { texts } from '../../util/Locale.ts';
import { AdvancedSettingsWindow } from '../AdvancedSettingsWindow.ts';
import { CorrectionPage } from './CorrectionPage.ts';
import {
  isMathReplaced,
  letterExceptions,
  mathFunctions,
  mathSymbols,
  noteLanguage,
  setMathReplaced,
} from './correctionLists.ts';
import { correctionTexts } from './correctionTexts.ts';

declare module '../../core/namespaces.ts' {
  interface CommonViews {
    AutoCorrectDialog: typeof AutoCorrectDialog;
  }
}

const t = texts('Common.Views.AutoCorrectDialog', {
  textTitle: 'Autocorrect options',
  textMath: 'Equations',
  textFunctions: 'Functions',
  textFormat: 'While typing',
  textLetters: 'First letters',
  textReplaceType: 'Replace text while an equation is typed',
  textRecognized: 'Equations take these names for functions: they are not set in italics.',
  textExceptions: 'No sentence ends with these words and their period',
  textLanguage: 'Language',
  textWarnAddRec: 'The names of functions consist of the letters A to Z, in capitals or not.',
  textWarnAddFL: 'Such a word has up to 20 letters, and neither blanks nor digits nor most other signs.',
  textWarnResetFL: 'All words that you have added go, and those that you have removed come back. Do you want that?',
});

const formatting = [
  'quotes',
  'dashes',
  'links',
  'doubleSpaces',
  'bulletedLists',
  'numberedLists',
  'frenchSpaces',
] as const;
const letters = ['sentences', 'cells'] as const;
const functionName = /^[A-Za-z]+$/;
const exceptionWord = /^[^\s\d@!"#$%&'()*+,./:;?\\^]{1,20}$/u;
const usualLanguage = 1033;

/** What the editor corrects while people type. Each change holds at once. */
export class AutoCorrectDialog extends AdvancedSettingsWindow {
  private readonly pages: readonly [math: CorrectionPage, functions: CorrectionPage, exceptions: CorrectionPage];
  private readonly boxes: readonly (readonly CheckBox[])[];
  private readonly cmbLanguage: ComboBox;

  constructor(private readonly api: kwe_docs_api) {
    const page = (name: string, content: ReturnType<typeof html>) =>
      html`<div id="corrections-${name}" class="settings-panel">${content}</div>`;
    const slots = (names: readonly string[]) => names.map((name) => html`<span class="box-${name}"></span>`);
    super({
      title: t.textTitle,
      cls: 'autocorrect-dlg',
      contentWidth: 400,
      contentHeight: 400,
      buttons: ['close'],
      primary: 'close',
      storageName: `${localStorage.getPrefix()}autocorrect-category`,
      items: [
        { panelId: 'corrections-math', panelCaption: t.textMath },
        { panelId: 'corrections-functions', panelCaption: t.textFunctions },
        { panelId: 'corrections-format', panelCaption: t.textFormat },
        { panelId: 'corrections-letters', panelCaption: t.textLetters },
      ],
      contentTemplate: html`${[
        page('math', html`${slots(['replace'])}<div class="math-list"></div>`),
        page('functions', html`<p>${t.textRecognized}</p><div class="function-list"></div>`),
        page('format', html`${slots(formatting)}`),
        page(
          'letters',
          html`${slots(letters)}<label class="exception-language">${t.textLanguage}<span class="language"></span></label><p>${t.textExceptions}</p><div class="exception-list"></div>`,
        ),
      ]}`,
    });
    this.render();
    const find = (selector: string): HTMLElement => this.getChild(selector)!;
    const box = (name: string, labelText: string, value: boolean, turn: (isOn: boolean) => void): CheckBox => {
      const made = new CheckBox({ el: find(`.box-${name}`), labelText, value });
      made.on('change', (_box: CheckBox, state: CheckState) => turn(state === 'checked'));
      return made;
    };
    const switches = api.kwe_getTypingCorrections();
    const switchBox = (name: keyof TypingCorrections): CheckBox =>
      box(name, correctionTexts[name], switches[name], (isOn) => {
        if (name === 'sentences') api.kwe_SetAutoCorrectFirstLetterOfSentences(isOn);
        else if (name === 'cells') api.kwe_SetAutoCorrectFirstLetterOfCells(isOn);
        else api.kwe_setTypingCorrections({ [name]: isOn });
      });
    this.boxes = [
      [box('replace', t.textReplaceType, isMathReplaced(), (isOn) => setMathReplaced(api, isOn))],
      formatting.map(switchBox),
      letters.map(switchBox),
    ];
    this.cmbLanguage = this.makeLanguages(find('.language'));
    this.pages = [
      new CorrectionPage({ el: find('.math-list'), ariaLabel: t.textMath, hasPairs: true }),
      new CorrectionPage({
        el: find('.function-list'),
        ariaLabel: t.textFunctions,
        refusal: (name) => (functionName.test(name) ? null : t.textWarnAddRec),
      }),
      new CorrectionPage({
        el: find('.exception-list'),
        ariaLabel: t.textExceptions,
        wordOf: (typed) => typed.trim().replace(/\.$/, ''),
        refusal: (word) => (exceptionWord.test(word) ? null : t.textWarnAddFL),
        resetQuestion: t.textWarnResetFL,
        onChange: () => noteLanguage(this.language),
      }),
    ];
    this.pages[0].show(mathSymbols(api));
    this.pages[1].show(mathFunctions(api));
    this.showExceptions();
  }

  private get language(): number {
    return Number(this.cmbLanguage.getValue());
  }

  /** Each language has words of its own; first those of the text at the cursor. */
  private makeLanguages(el: HTMLElement): ComboBox {
    const codes = Object.keys(LanguageInfo.getLanguages()).map(Number);
    const data = codes
      .map((value) => ({ value, displayValue: LanguageInfo.getLocalLanguageDisplayName(value)!.native }))
      .sort((one, other) => one.displayValue.localeCompare(other.displayValue));
    const combo = new ComboBox({
      el,
      data,
      editable: false,
      search: true,
      takeFocusOnClose: true,
      ariaLabel: t.textLanguage,
      menuStyle: 'max-height: 240px; min-width: 100%;',
    });
    const ofText = this.api.get_TextProps()?.get_TextPr().get_Lang() ?? usualLanguage;
    combo.setValue(codes.includes(ofText) ? ofText : usualLanguage);
    combo.on('selected', () => this.showExceptions());
    return combo;
  }

  private showExceptions(): void {
    this.pages[2].show(letterExceptions(this.api, this.language));
  }

  override getFocusedComponents(): ReturnType<AdvancedSettingsWindow['getFocusedComponents']> {
    const [[replace = null] = [], format = [], first = []] = this.boxes;
    const [math, functions, exceptions] = this.pages;
    return [
      ...this.btnsCategory,
      ...(replace ? [replace] : []),
      ...math.stops,
      ...functions.stops,
      ...format,
      ...first,
      this.cmbLanguage,
      ...exceptions.stops,
      ...this.getFooterButtons(),
    ];
  }
}

Common.Views.AutoCorrectDialog = AutoCorrectDialog;
