/*
 * Checks linearEquation against a table of small equations, each built as markup by the helpers,
 * read into a tree and compared with the one line expected.
 */
import { expect, it } from 'vitest';
import { readXml } from '../xml/XmlTreeReader.ts';
import { linearEquation } from './linearEquation.ts';

const run = (text: string, look = ''): string => `<m:r><m:rPr>${look}</m:rPr><m:t>${text}</m:t></m:r>`;
/**
 * Upright letters count as one word and need no brackets: "way/time", but "(cd)" for leaning ones.
 */
const word = (text: string): string => run(text, '<m:sty m:val="p"/>');
/**
 * Builds an element with its settings first and then its parts in the order given. A part that
 * starts with "<" is taken as markup; other text is put into a run.
 */
const of = (kind: string, parts: Readonly<Record<string, string>>, settings = ''): string =>
  `<m:${kind}><m:${kind}Pr>${settings}</m:${kind}Pr>${Object.entries(parts)
    .map(([name, text]) => `<m:${name}>${text.startsWith('<') ? text : run(text)}</m:${name}>`)
    .join('')}</m:${kind}>`;
const square = of('sSup', { e: 'a', sup: '2' });

it.each([
  ['R=U/I', run('R=') + of('f', { num: 'U', den: 'I' })],
  ['(a+b)/(cd)', of('f', { num: 'a+b', den: 'cd' })],
  ['way/time', of('f', { num: word('way'), den: run('time', '<m:nor/>') })],
  ['2 1/3 x', run('2') + of('f', { num: '1', den: '3' }) + run('x')],
  ['√(a^2+b)', of('rad', { deg: '', e: square + run('+b') }, '<m:degHide m:val="1"/>')],
  ['∛x', of('rad', { deg: '3', e: 'x' })],
  ['√(n&x+1)', of('rad', { deg: 'n', e: 'x+1' })],
  ['(a^2)^(n+1)', of('sSup', { e: square, sup: 'n+1' })],
  ['x_1^12', of('sSubSup', { e: 'x', sub: '1', sup: '12' })],
  ['∑_(i=1)^n i', of('nary', { sub: 'i=1', sup: 'n', e: 'i' }, '<m:chr m:val="∑"/>')],
  [
    'lim_(x→0) 1/x',
    of('func', { fName: of('limLow', { e: word('lim'), lim: 'x→0' }), e: of('f', { num: '1', den: 'x' }) }),
  ],
  [
    'f(x|y]^2',
    run('f') +
      of('sSup', {
        e: `<m:d><m:dPr><m:endChr m:val="]"/></m:dPr><m:e>${run('x')}</m:e><m:e>${run('y')}</m:e></m:d>`,
        sup: '2',
      }),
  ],
  [
    '1, 0; 0, 1',
    `<m:m>${['10', '01'].map((row) => `<m:mr>${[...row].map((one) => `<m:e>${run(one)}</m:e>`).join('')}</m:mr>`).join('')}</m:m>`,
  ],
  ['v⃗', of('acc', { e: 'v' }, '<m:chr m:val="⃗"/>')],
])('writes %s in one line', (expected, equation) => {
  // The outer element has no rule of its own, so the joining of neighbours is tested too, such as
  // the blanks in "2 1/3 x".
  expect(linearEquation(readXml(`<m:oMath>${equation}</m:oMath>`)!)).toBe(expected);
});
