import { bench, describe } from 'vitest';
import { CLaTeXParser } from './CLaTeXParser.ts';
import { CUnicodeParser } from './CUnicodeParser.ts';

// Reading takes time in proportion to the text: ten times the text, ten times as long. 100,000 characters take less than
// half a second.

const unicode = 'a/b+∑_(i=1)^n▒(x_i^2+√(y))+(a+b)/2 ';
const latex = '\\frac{a}{b}+\\sum_{i=1}^{n}{x_i^2+\\sqrt{y}}+\\left(\\alpha\\right)';

for (const size of [10_000, 100_000]) {
  const repeated = (text: string): string => text.repeat(Math.ceil(size / text.length));
  const [unicodeText, latexText] = [repeated(unicode), repeated(latex)];
  describe(`an equation of ${size} characters`, () => {
    const options = { iterations: 5, time: 200, warmupIterations: 1 };
    bench('Unicode', () => void new CUnicodeParser().Parse(unicodeText), options);
    bench('LaTeX', () => void new CLaTeXParser().Parse(latexText), options);
  });
}
