import { fieldtype_FORMULA } from '../../../common/base/codes/fieldTypes.ts';
import type { CComplexField } from '../CComplexField.ts';
import { TableNumbers } from './tableNumbers.ts';

/** A cell such as B3, or both ends of a block. Functions look like that, too, and bookmarks stand before cells of other tables. */
const cellsInCode = /(?<![\p{L}\d_]|[\p{L}\d_] +)[A-Z]{1,2}[1-9]\d*(?: *: *[A-Z]{1,2}[1-9]\d*)?(?![\p{L}\d_(])/giu;

/** Formulas go on naming the same cells while rows and columns of their tables come and go. */
export function keepCellNames(fields: readonly CComplexField[], change: () => void): void {
  const known = fields.flatMap((field) => {
    if (!field.CheckType(fieldtype_FORMULA)) return [];
    const numbers = new TableNumbers(field.GetBeginChar()?.GetParagraph()?.Parent ?? null, '.');
    // Behind the formula, its code says how the number is written.
    const [, formula = '', rest = ''] = /^([^\\]*)(.*)$/s.exec(field.codeInBraces())!;
    const blocks = Array.from(formula.matchAll(cellsInCode), ([names]) => {
      const cells = numbers.blockNamed(names);
      const findName = (): string => numbers.nameOfBlock(cells, names.includes(':'));
      return { findName, before: findName() };
    });
    return blocks.length ? [{ field, formula, rest, blocks }] : [];
  });
  change();
  for (const { field, formula, rest, blocks } of known) {
    if (!field.isInText()) continue;
    let at = 0;
    const next = formula.replace(cellsInCode, (names) => {
      const { findName, before } = blocks[at++]!;
      const name = findName();
      return name === before ? names : name;
    });
    if (next !== formula) field.asValue(() => field.ChangeInstruction(next + rest));
  }
}
