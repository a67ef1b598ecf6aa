// Loading this module fills the namespace of equations.

import { fillNamespace, Kwe, KweCommonWord, KweMath } from '../../common/base/namespaces.ts';
import * as model from './exports.ts';
import { getAutoCorrection, getDefaultMathSymbols } from './input/autocorrect/lists.ts';
import * as commonWord from './input/commonWordExports.ts';
import * as input from './input/exports.ts';
import { getSymbolsToLaTeX } from './input/literals/MathLiterals.ts';
import { getMathFontChars } from './input/literals/mathFonts.ts';
import * as menus from './menu/exports.ts';

/**
 * An interface can extend only a named type, so the type of each imported module gets a name here.
 */
type Model = typeof model;
type Input = typeof input;
type CommonWord = typeof commonWord;
type Menus = typeof menus;

/**
 * These interfaces merge with those of the namespaces module, so a new export of a listed module
 * is typed without more work. Names with a getter below have to be declared by hand.
 */
declare module '../../common/base/namespaces.ts' {
  interface KweMath extends Model, Input {
    readonly AutoCorrection: ReturnType<typeof getAutoCorrection>;
    readonly GetMathFontChar: ReturnType<typeof getMathFontChars>;
    readonly SymbolsToLaTeX: ReturnType<typeof getSymbolsToLaTeX>;
  }
  interface KweCommonWord extends CommonWord {
    readonly g_DefaultAutoCorrectMathSymbolsList: ReturnType<typeof getDefaultMathSymbols>;
  }
  interface Kwe extends Menus {}
}

fillNamespace(KweMath, input, model);
fillNamespace(Kwe, menus);
fillNamespace(KweCommonWord, commonWord);
// The switch changes while the editor runs.
Object.defineProperty(KweCommonWord, 'b_DoAutoCorrectMathSymbols', {
  // A getter reads the module's live binding each time. A copied value would stay what it was when
  // this module loaded.
  get: () => commonWord.b_DoAutoCorrectMathSymbols,
  enumerable: true,
});
// These are made when somebody first asks for them.
Object.defineProperties(KweMath, {
  AutoCorrection: { get: getAutoCorrection, enumerable: true },
  GetMathFontChar: { get: getMathFontChars, enumerable: true },
  SymbolsToLaTeX: { get: getSymbolsToLaTeX, enumerable: true },
});
// This list belongs to the other namespace, hence its own call. Like the getters above it has no
// setter, so assigning to it from a module throws.
Object.defineProperty(KweCommonWord, 'g_DefaultAutoCorrectMathSymbolsList', {
  get: getDefaultMathSymbols,
  enumerable: true,
});
