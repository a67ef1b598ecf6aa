/*
 * Puts the typing corrections into a settings window with three categories, and a fourth for first
 * letters where hasLetters accepts the api. The constructor gives the base class markup with empty
 * slots, renders it, and only then fills the slots with check boxes, correction pages and the
 * language box. Switches call the api or setMathReplaced when they change, while the lists are
 * shown and edited by CorrectionPage. What the constructor makes is kept in fields, from which the
 * order of focus is put together.
 */
import { CheckBox, type CheckState } from '../../component/fields/CheckBox.ts';
import { ComboBox } from '../../component/fields/ComboBox.ts';
import { localStorage } from '../../core/localStorage.ts';
import { html } from '../../core/markup.ts';
import { Common } from '../../core/namespaces.ts';
import { LanguageInfo } from '../../util/LanguageInfo.ts';
import { texts } from '../../util/Locale.ts';
import { AdvancedSettingsWindow } from '../AdvancedSettingsWindow.ts';
import { CorrectionPage } from './CorrectionPage.ts';
import {
  type CorrectedApi,
  hasLetters,
  isMathReplaced,
  letterExceptions,
  mathFunctions,
  mathSymbols,
  noteLanguage,
  setMathReplaced,
} from './correctionLists.ts';
import { correctionTexts } from './correctionTexts.ts';

/**
 * Declares the class as a member of the shared namespace, so that the assignment at the end of the
 * module passes the type check.
 */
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
  'newRows',
  'doubleSpaces',
  'bulletedLists',
  'numberedLists',
  'frenchSpaces',
] as const;
const letters = ['sentences', 'cells'] as const;
/**
 * At least one letter and nothing else: "sin" passes, while "log2" and an empty text do not.
 */
const functionName = /^[A-Za-z]+$/;
/**
 * The input takes up to 31 characters, so the limit of 20 is enforced here. "approx" passes; "e.g"
 * is refused for its period. With the u flag, a character outside the basic plane counts once.
 */
const exceptionWord = /^[^\s\d@!"#$%&'()*+,./:;?\\^]{1,20}$/u;
const usualLanguage = 1033;

/** What the editor corrects while people type. Each change holds at once. */
export class AutoCorrectDialog extends AdvancedSettingsWindow {
  private readonly pages: readonly CorrectionPage[];
  private readonly boxes: readonly (readonly CheckBox[])[];
  private readonly cmbLanguage: ComboBox | null = null;

  constructor(api: CorrectedApi) {
    // Partial, because an editor may know only some of the switches; a name that is absent means
    // something other than one that is false.
    const switches: Partial<Record<keyof typeof correctionTexts, boolean>> = api.kwe_getTypingCorrections();
    // A switch that is off still gets its box, one that the api doesn't name gets none. The slots
    // and the boxes both have to come from this list, as each box looks up its slot by name.
    const shown = formatting.filter((name) => name in switches);
    const page = (name: string, content: ReturnType<typeof html>) =>
      html`<div id="corrections-${name}" class="settings-panel">${content}</div>`;
    const slots = (names: readonly string[]) => names.map((name) => html`<span class="box-${name}"></span>`);
    // The letters category and its panel depend on the same test, so that neither appears without
    // the other.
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
        ...(hasLetters(api) ? [{ panelId: 'corrections-letters', panelCaption: t.textLetters }] : []),
      ],
      contentTemplate: html`${[
        page('math', html`${slots(['replace'])}<div class="math-list"></div>`),
        page('functions', html`<p>${t.textRecognized}</p><div class="function-list"></div>`),
        page('format', html`${slots(shown)}`),
        hasLetters(api) &&
          page(
            'letters',
            html`${slots(letters)}<label class="exception-language">${t.textLanguage}<span class="language"></span></label><p>${t.textExceptions}</p><div class="exception-list"></div>`,
          ),
      ]}`,
    });
    // The slots are looked up in the rendered window, so this has to come before the first call of
    // find.
    this.render();
    const find = (selector: string): HTMLElement => this.getChild(selector)!;
    const box = (name: string, labelText: string, value: boolean, turn: (isOn: boolean) => void): CheckBox => {
      const made = new CheckBox({ el: find(`.box-${name}`), labelText, value });
      made.on('change', (_box: CheckBox, state: CheckState) => turn(state === 'checked'));
      return made;
    };
    // A name that is missing from the switches shows as off.
    const switchBox = (name: (typeof formatting | typeof letters)[number]): CheckBox =>
      box(name, correctionTexts[name], switches[name] === true, (isOn) => {
        // The two switches for letters have setters of their own, and hasLetters also narrows the
        // api to the type that has them. All others are sent as an object with one key, such as {
        // quotes: true }, which leaves the rest unmentioned.
        if (name === 'sentences' && hasLetters(api)) api.kwe_SetAutoCorrectFirstLetterOfSentences(isOn);
        else if (name === 'cells' && hasLetters(api)) api.kwe_SetAutoCorrectFirstLetterOfCells(isOn);
        else api.kwe_setTypingCorrections({ [name]: isOn });
      });
    // The position counts: getFocusedComponents takes the groups apart as replace, format and
    // letters. The empty array keeps the third place filled.
    this.boxes = [
      [box('replace', t.textReplaceType, isMathReplaced(), (isOn) => setMathReplaced(api, isOn))],
      shown.map(switchBox),
      hasLetters(api) ? letters.map(switchBox) : [],
    ];
    const math = new CorrectionPage({ el: find('.math-list'), ariaLabel: t.textMath, hasPairs: true });
    const functions = new CorrectionPage({
      el: find('.function-list'),
      ariaLabel: t.textFunctions,
      // Null accepts the word; a text is shown as the warning and nothing is added.
      refusal: (name) => (functionName.test(name) ? null : t.textWarnAddRec),
    });
    math.show(mathSymbols(api));
    functions.show(mathFunctions(api));
    this.pages = [math, functions];
    // Without letters there are no slots for the language and the exceptions, so looking for them
    // would fail. The two pages set above then remain the whole set.
    if (!hasLetters(api)) return;
    // If there are no text properties, this passes undefined and the default of the parameter
    // takes over.
    const languages = this.makeLanguages(find('.language'), api.get_TextProps()?.get_TextPr().get_Lang());
    const language = (): number => Number(languages.getValue());
    const exceptions = new CorrectionPage({
      el: find('.exception-list'),
      ariaLabel: t.textExceptions,
      // The engine brings the typed text into the form of a word, and the page uses that form for
      // searching, checking and adding alike.
      wordOf: (typed) => api.kwe_GetAutoCorrectSettings().get_FirstLetterExceptionManager().wordOf(typed),
      refusal: (word) => (exceptionWord.test(word) ? null : t.textWarnAddFL),
      resetQuestion: t.textWarnResetFL,
      // The language is read at the time of the change, so it is the one whose words are on show.
      onChange: () => noteLanguage(language()),
    });
    // One page serves all languages: choosing another one swaps its list. The listener is added
    // after the first value was set, so the first list needs a call of its own.
    const showExceptions = (): void => exceptions.show(letterExceptions(api, language()));
    languages.on('selected', showExceptions);
    showExceptions();
    this.cmbLanguage = languages;
    this.pages = [math, functions, exceptions];
  }

  /** Each language has words of its own; first those of the text at the cursor. */
  private makeLanguages(el: HTMLElement, ofText = usualLanguage): ComboBox {
    // The keys of an object are strings; they become numbers here so that includes can find the
    // numeric code of the text.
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
    // A language that the list doesn't offer falls back to the usual one, so the box always starts
    // with an entry.
    combo.setValue(codes.includes(ofText) ? ofText : usualLanguage);
    return combo;
  }

  /**
   * Follows the order of the categories from top to bottom, with the footer last. It reads boxes
   * and pages, so it can only be called once the constructor has set them. Without letters, the
   * third page is undefined and adds nothing.
   */
  override getFocusedComponents(): ReturnType<AdvancedSettingsWindow['getFocusedComponents']> {
    const [[replace = null] = [], format = [], first = []] = this.boxes;
    const [math, functions, exceptions] = this.pages;
    return [
      ...this.btnsCategory,
      ...(replace ? [replace] : []),
      ...(math?.stops ?? []),
      ...(functions?.stops ?? []),
      ...format,
      ...first,
      ...(this.cmbLanguage ? [this.cmbLanguage] : []),
      ...(exceptions?.stops ?? []),
      ...this.getFooterButtons(),
    ];
  }
}

// Runs when the module is loaded, so the class is in the namespace only after an import of it.
Common.Views.AutoCorrectDialog = AutoCorrectDialog;
