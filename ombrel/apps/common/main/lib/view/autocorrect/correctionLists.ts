import type { kwe_spreadsheet_api } from '#pravik/cell/api/kwe_spreadsheet_api.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import { localStorage } from '../../core/localStorage.ts';
import { CorrectionList, type CorrectionSource } from './CorrectionList.ts';

/** Every editor corrects equations, and something of its own. */
export type CorrectedApi = kwe_docs_api | kwe_spreadsheet_api;

const key = (name: string): string => localStorage.getPrefix() + name;
const listOf = (source: CorrectionSource, name: string, language = '', hasPairs = false): CorrectionList =>
  new CorrectionList(
    source,
    localStorage,
    { add: key(`${name}-add${language}`), rem: key(`${name}-rem${language}`) },
    hasPairs,
  );

/** What is replaced in equations. */
export const mathSymbols = (api: CorrectedApi): CorrectionList =>
  listOf(
    {
      defaults: () =>
        api
          .kwe_getAutoCorrectMathSymbols()
          // Nobody can see a blank in a list.
          .filter(([text]) => text.trim() !== '')
          .map(([text, codes]) => [text, String.fromCodePoint(...[codes].flat())] as const),
      put: (text, by) =>
        api.kwe_AddOrEditFromAutoCorrectMathSymbols(
          text,
          Array.from(by, (sign) => sign.codePointAt(0)!),
        ),
      remove: (text) => api.kwe_deleteFromAutoCorrectMathSymbols(text),
    },
    'settings-math-correct',
    '',
    true,
  );

/** The names that equations take for functions. */
export const mathFunctions = (api: CorrectedApi): CorrectionList =>
  listOf(
    {
      defaults: () => api.kwe_getAutoCorrectMathFunctions().map((name) => [name, ''] as const),
      put: (name) => api.kwe_AddFromAutoCorrectMathFunctions(name),
      remove: (name) => api.kwe_deleteFromAutoCorrectMathFunctions(name),
    },
    'settings-rec-functions',
  );

/** Cells hold no sentences. */
export const hasLetters = (api: CorrectedApi): api is kwe_docs_api => 'kwe_GetAutoCorrectSettings' in api;

/** The words of a language after which a period ends no sentence. */
export function letterExceptions(api: kwe_docs_api, language: number): CorrectionList {
  const manager = api.kwe_GetAutoCorrectSettings().get_FirstLetterExceptionManager();
  return listOf(
    {
      defaults: () => manager.get_DefaultExceptions(language).map((word) => [word, ''] as const),
      put: (word) => manager.add_Exception(word, language),
      remove: (word) => manager.remove_Exception(word, language),
    },
    'settings-letter-exception',
    `-${language}`,
  );
}

const replaceKey = (): string => key('settings-math-correct-replace-type');
export const isMathReplaced = (): boolean => localStorage.getBool(replaceKey(), true);
export function setMathReplaced(api: CorrectedApi, isOn: boolean): void {
  localStorage.setBool(replaceKey(), isOn);
  api.kwe_updateFlagAutoCorrectMathSymbols(isOn);
}

const languagesKey = (): string => key('settings-letter-exception-languages');
const changedLanguages = (): number[] =>
  (localStorage.getItem(languagesKey()) ?? '').split(',').filter(Boolean).map(Number);

/** Has the words of a language among those that an editor gets when it starts. */
export function noteLanguage(language: number): void {
  localStorage.setItem(languagesKey(), [...new Set([...changedLanguages(), language])].join());
}

/** Gives an editor that starts what the person has changed in earlier ones. */
export function applyCorrections(api: CorrectedApi): void {
  mathSymbols(api).apply();
  mathFunctions(api).apply();
  if (hasLetters(api)) for (const language of changedLanguages()) letterExceptions(api, language).apply();
  api.kwe_updateFlagAutoCorrectMathSymbols(isMathReplaced());
}
