/*
 * Edits the module-level lists that are in use, while the two getters return the built-in ones.
 * Replacements are looked up in a table cached from the symbol list, so each change to that list
 * must be followed by UpdateAutoCorrection. The function names have no such table here.
 */
import {
  g_AutoCorrectMathsList,
  g_DefaultAutoCorrectMathFuncs,
  getDefaultMathSymbols,
  type MathSymbolEntry,
  setDoAutoCorrectMathSymbols,
  UpdateAutoCorrection,
} from './lists.ts';

/** The methods of the editor API with which the interface shows and edits the lists. */
export const mathAutoCorrectApi = {
  /** The built-in replacements. */
  kwe_getAutoCorrectMathSymbols(): readonly MathSymbolEntry[] {
    return getDefaultMathSymbols();
  },

  kwe_AddOrEditFromAutoCorrectMathSymbols(text: string, value: MathSymbolEntry[1]): void {
    const list = g_AutoCorrectMathsList.AutoCorrectMathSymbols;
    const entry = list.find(([name]) => name === text);
    // Changes the pair in place, which keeps its position. The built-in list has pairs of its own
    // and stays as it is.
    if (entry) entry[1] = value;
    else list.push([text, value]);
    UpdateAutoCorrection();
  },

  kwe_deleteFromAutoCorrectMathSymbols(text: string): void {
    const { AutoCorrectMathSymbols } = g_AutoCorrectMathsList;
    // Assigns a new array, so an array fetched earlier still holds the deleted entry.
    g_AutoCorrectMathsList.AutoCorrectMathSymbols = AutoCorrectMathSymbols.filter(([name]) => name !== text);
    UpdateAutoCorrection();
  },

  /** Whether any of them are replaced while somebody types. */
  kwe_updateFlagAutoCorrectMathSymbols(isOn: boolean): void {
    setDoAutoCorrectMathSymbols(isOn);
  },

  /** The built-in names of functions. */
  kwe_getAutoCorrectMathFunctions(): readonly string[] {
    return g_DefaultAutoCorrectMathFuncs;
  },

  kwe_AddFromAutoCorrectMathFunctions(name: string): void {
    const { AutoCorrectMathFuncs } = g_AutoCorrectMathsList;
    // A name already present is not added twice.
    if (!AutoCorrectMathFuncs.includes(name)) AutoCorrectMathFuncs.push(name);
  },

  kwe_deleteFromAutoCorrectMathFunctions(name: string): void {
    const { AutoCorrectMathFuncs } = g_AutoCorrectMathsList;
    g_AutoCorrectMathsList.AutoCorrectMathFuncs = AutoCorrectMathFuncs.filter((other) => other !== name);
  },
};
