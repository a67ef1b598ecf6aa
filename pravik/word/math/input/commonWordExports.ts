// What the interface and the editor reach through the namespace KweCommonWord. The switch is a live binding: publish it
// with a getter.

export {
  b_DoAutoCorrectMathSymbols,
  g_AutoCorrectMathsList,
  g_DefaultAutoCorrectMathFuncs,
  setDoAutoCorrectMathSymbols,
} from './autocorrect/lists.ts';
