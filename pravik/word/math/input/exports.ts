// What typed equations offer through the namespace KweMath.

export {
  ConvertWord,
  GetAutoConvertation,
  SetAutoConvertation,
  UpdateAutoCorrection,
} from './autocorrect/lists.ts';
export { MathAutoCorrectionList } from './autocorrect/MathAutoCorrectionList.ts';
export { mathAutoCorrectApi } from './autocorrect/mathAutoCorrectApi.ts';
export {
  GetInfo,
  GetInfoAboutCMathContent,
  GetInfoFromParaRun,
  GetTokenType,
  IsFunctionNameToken,
  PositionIsCMathContent,
  TokenSearch_All,
  TokenSearch_Everything,
} from './autocorrect/positions.ts';
export {
  CheckFunctionOnCursor,
  CorrectAllSpecialWords,
  CorrectAllWords,
  CorrectSpecial,
  CorrectSpecialWordOnCursor,
  CorrectWordOnCursor,
  IsConvertWord,
  IsLastFunc,
  RemoveCountFormMathContent,
} from './autocorrect/words.ts';
export { GetBracketCode } from './brackets.ts';
export { CLaTeXParser } from './CLaTeXParser.ts';
export { ConvertTokens, GetConvertContent } from './ConvertTokens.ts';
export { CUnicodeParser } from './CUnicodeParser.ts';
export { GetFractionType } from './fractionTypes.ts';
export {
  functionNames,
  functionNames as MathAutoCorrectionFuncNames,
  limitFunctions,
  limitFunctions as LimitFunctions,
} from './literals/functionNames.ts';
export { UnicodeWordList } from './literals/LexerLiterals.ts';
export { arrTokensCheckerList, MathLiterals } from './literals/MathLiterals.ts';
export { MathML } from './mathml/MathML.ts';
export { Tokenizer } from './Tokenizer.ts';
export {
  AddTextByPos,
  CMathContentIterator,
  ContentWithStylesIterator,
  ConvertMathTextToText,
} from './text/contentText.ts';
export { MathMetaData } from './text/MathMetaData.ts';
export { MathText } from './text/MathText.ts';
export { MathTextAdditionalData } from './text/MathTextAdditionalData.ts';
export { MathTextAndStyles } from './text/MathTextAndStyles.ts';
export { Struc } from './tree.ts';
export { ConvertBracket, ConvertBracketContent } from './typing/ConvertBracket.ts';
export { AddDataFromFlatMathTextAndStyles, CutContentFromEnd, GetEndCurPos } from './typing/cutting.ts';
export { ProceedTokens } from './typing/ProceedTokens.ts';
export { StartAutoCorrectionMath } from './typing/StartAutoCorrectionMath.ts';
