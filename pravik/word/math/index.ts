// Loading this module fills the namespace of equations.

import { Kwe, KweCommonWord, KweMath } from '../../common/base/namespaces.ts';
import * as model from './exports.ts';
import * as commonWord from './input/commonWordExports.ts';
import * as input from './input/exports.ts';
import * as menus from './menu/exports.ts';

type Model = typeof model;
type Input = typeof input;
type CommonWord = typeof commonWord;
type Menus = typeof menus;

declare module '../../common/base/namespaces.ts' {
  interface KweMath extends Model, Input {}
  interface KweCommonWord extends CommonWord {}
  interface Kwe extends Menus {}
}

Object.assign(KweMath, input, model);
Object.assign(Kwe, menus);
Object.assign(KweCommonWord, commonWord);
// The switch changes while the editor runs.
Object.defineProperty(KweCommonWord, 'b_DoAutoCorrectMathSymbols', {
  get: () => commonWord.b_DoAutoCorrectMathSymbols,
  enumerable: true,
});
