import { translateManager } from '../../../common/base/translateManager.ts';

/** Why a formula has no result. */
export interface FormulaError {
  readonly kind: 'syntax' | 'zeroDivide' | 'unknownName' | 'notInTable' | 'noCell';
  /** The piece of the formula that is meant. */
  readonly detail?: string;
}

const texts: Readonly<Record<FormulaError['kind'], string>> = {
  syntax: 'Syntax Error',
  zeroDivide: 'Zero Divide',
  unknownName: 'Undefined Bookmark',
  notInTable: 'The Formula Not In Table',
  noCell: 'Table Index Cannot be Zero',
};

export function formulaErrorText({ kind, detail }: FormulaError): string {
  const text = translateManager.getValue(texts[kind]);
  return `!${text}${detail ? `, ${detail}` : ''}`;
}
