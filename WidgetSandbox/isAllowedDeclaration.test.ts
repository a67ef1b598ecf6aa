/*
 * Feeds two tables of declarations to `isAllowedDeclaration`, one to be accepted and one to be
 * refused, then tries values that are not strings and very long ones. The tables are written like
 * CSS, one declaration to a line, and `rows` turns them into pairs of property and value. Both
 * parts keep their outer blanks, so trimming is tested along the way.
 */
import { describe, expect, test } from 'vitest';
import { isAllowedDeclaration } from './index.ts';

/**
 * `--p: fixed` is fine by itself, since a custom property has no effect until something refers to
 * it. That is why the other table refuses `position: var(--p)`. Backslashes are doubled because
 * this is a template literal: the value under test has one.
 */
const allowed = `
  color: rebeccapurple
  COLOR: RGB(1 2 3 / 50%)
  margin: -1.5em auto 0 calc((1px + 2%) * 3)
  background: linear-gradient(to right, #fff 10%, var(--shade)) no-repeat
  background: var(--any)
  background-image: url(data:image/png;base64,iVBORw0KGgo=)
  background-image: URL( "data:image/svg+xml,%3Csvg/%3E" )
  fill: url(#gradient)
  content: "a;b)}" counter(item) attr(data-label)
  content: "\\201C\\a"
  position: absolute
  position: inherit
  visibility: collapse
  visibility: UNSET
  visibility: var(--seen)
  all: revert-layer
  transform: rotate(45deg) translate(10px, 10%)
  rotate: 45deg
  translate: 10px calc(1px + 2px)
  scale: 2 3
  filter: blur(2px) var(--more)
  backdrop-filter: none
  overflow-x: hidden
  overflow: clip
  font-family: "Noto Sans", Times New Roman, serif
  font-family: var(--face, 1)
  font: italic bold 12px/1.5 "Noto Sans", serif
  font: caption
  -webkit-line-clamp: 3
  --x: rotateX(1deg) blur(1px) [a (b)]
  --Größe: 3px
  --p: fixed
`;

/**
 * Many rows are a second spelling of a refused value, by case, escape, comment or fallback, so a
 * change to the tokenizer shows up here. `.1.1.1 45deg` checks that numbers written without blanks
 * between them are still counted one by one.
 */
const refused = `
  :red
  color:
  --x:
  --x: /* nothing */
  --: 1
  --x;position: fixed
  colour: red
  behavior: none
  -moz-binding: none
  -webkit-transform: rotateX(1deg)
  -webkit-filter: blur(1px)
  view-transition-name: a
  position: fixed
  position: FiXeD
  position: \\66ixed
  position: \\000066 ixed
  position: /**/ fixed /**/
  position: -webkit-sticky
  position: var(--p)
  position: var(--p, fixed)
  overflow: auto
  overflow-y: hidden scroll
  cursor: none
  cursor: url(data:image/png,x), auto
  cursor: var(--c)
  visibility: maybe
  visibility: hidden visible
  visibility: "hidden"
  background-clip: border-box, text
  background: red text
  transform: rotate(1deg) ROTATEX(1deg)
  transform: var(--t, rotate\\58(1deg))
  rotate: x 45deg
  rotate: 1 0 0 45deg
  rotate: .1.1.1 45deg
  rotate: calc(1) calc(0) calc(0) 45deg
  translate: 1px 2px 3px
  scale: 1 1 2
  filter: url(#f)
  filter: url("#f")
  filter: rotate(1deg)
  -webkit-backdrop-filter: blur(1px) url(#f)
  font-family: 12px
  font-family: serif,
  font-family: a, inherit
  font: 12px serif, 3
  background: url(https://example.org/a.png)
  background: u\\72l(//example.org/a.png)
  background: url( "a.png" )
  background: url()
  background: src("a.png")
  background: image-set("a.png" 1x)
  background: -webkit-image-set(url(#a) 1x)
  mask: url("data:image/svg+xml,<svg/>#m")
  --x: url(https://example.org)
  --x: var(--y, url(a.png))
  list-style: url(data:text/html,x)
  width: expression(alert(1))
  color: red; position: fixed
  color: red !important
  color: red}
  color: rgb(1 2 3
  color: (red]
  --x: {a}
  content: "open
  content: "a\\
  color: red /* open
  color: red\\
  background: url(a b)
  content: "</STYLE><script>"
  --x: /* </style> */ 1
`;

const rows = (table: string) =>
  table
    .split('\n')
    .filter((line) => line.trim())
    .map((line) => {
      const colon = line.indexOf(':');
      // The tuple type lets `test.each` spread a row into two typed arguments.
      return [line.slice(0, colon), line.slice(colon + 1)] as const;
    });

describe('a declaration', () => {
  test.each(rows(allowed))('%s:%s is allowed', (property, value) => {
    expect(isAllowedDeclaration(property, value)).toBe(true);
  });

  test.each(rows(refused))('%s:%s is refused', (property, value) => {
    expect(isAllowedDeclaration(property, value)).toBe(false);
  });

  test('may come as any value', () => {
    expect(isAllowedDeclaration('opacity', 0.5)).toBe(true);
    // An object without a prototype has no `toString`, so converting it the plain way would throw.
    // The answer has to be false, not an exception.
    expect(isAllowedDeclaration('opacity', Object.create(null))).toBe(false);
    expect(isAllowedDeclaration(Symbol('color'), undefined)).toBe(false);
  });

  test('of huge size is judged quickly', () => {
    const size = 200_000;
    const hostile = [
      '(',
      '[',
      'calc(',
      'url(',
      '/*',
      '\\66',
      '"',
      '"\\',
      '1.',
      '-',
      'a ',
      'var(--a,',
      '()',
      '</',
      'a,',
    ];
    const start = performance.now();
    // The answers are ignored here, since just the time matters. `font-family` is used because
    // plain words get as far as the check of the family list, so that is timed too.
    for (const piece of hostile) isAllowedDeclaration('font-family', piece.repeat(size / piece.length));
    // Long input is not refused for its length: a picture of a million characters and a custom
    // property name of that size are both accepted.
    expect(isAllowedDeclaration('background', `url(data:image/png;base64,${'A'.repeat(5 * size)})`)).toBe(true);
    expect(isAllowedDeclaration(`--${'a'.repeat(5 * size)}`, '1'.repeat(5 * size))).toBe(true);
    expect(performance.now() - start).toBeLessThan(10_000);
  });
});
