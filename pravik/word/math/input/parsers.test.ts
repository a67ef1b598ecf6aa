import { describe, expect, it } from 'vitest';
import { CLaTeXParser } from './CLaTeXParser.ts';
import { CUnicodeParser } from './CUnicodeParser.ts';
import { shownTree } from './testing/trees.ts';

/** Lines of a text and the tree that it gives. */
function table(cases: TemplateStringsArray): [string, string][] {
  const lines = cases.raw[0]!.split('\n').filter((line) => line.trim() !== '');
  return lines.map((line) => line.split(/ => /u).map((cell) => cell.trim()) as [string, string]);
}

describe('Unicode text', () => {
  const cases = table`
    a+b => a + b
    a/b/c => frac(a frac(b c))
    (a+b)/(c-d) x => frac({a + b} {c - d}) x
    f(x)/g(x) => frac({f ⟦( x )⟧} {g ⟦( x )⟧})
    a b/c => a frac(b c)
    a  b/c => a ␣ frac(b c)
    1/2 3/4 => frac(1 2) frac(3 4)
    a\/b => a / b
    a⁄b+c∕d+e¦f => frac⁄(a b) + frac∕(c d) + frac¦(e f)
    n⒞k => ⟦( frac¦(n k) )⟧
    n!/k! => frac({n !} {k !})
    3.14/ => frac(3.14 ∅)
    E=mc^2 => E = m script(c ^2)
    x_1^2+x^(i+1) => script(x _1 ^2) + script(x ^{i + 1})
    a^b^c+a_b^c => script(a ^script(b ^c)) + script(a _b ^c)
    f_n(x)+e^(-x)dx+v_"max"^2 => script(f _n) ⟦( x )⟧ + script(e ^{- x}) dx + script(v _max ^2)
    1/n∑_i x => frac(1 n) nary(∑ _i of x)
    x^-1 y^∞ => script(x ^minus(1)) script(y ^'∞')
    x²y^ => script(x ^2) y ^
    (a+b)^2 => script(⟦( a + b )⟧ ^2)
    〖ab〗^2 => script(ab ^2)
    (_1^2)X => pre(_1 ^2 X)
    f'^2 (x) => script(f ^{′ 2}) ⟦( x )⟧
    f^(′′)+f^'' x => script(f ^′′) + script(f ^′′) x
    \left(x+\pmatrix y => \left ( x + \pmatrix ␣ y
    ab̂ => a accent(302 b)
    (ab)̂+〖(a)〗̂ => accent(302 ab) + accent(302 ⟦( a )⟧)
    ⏞(a+b)^n+¯(ab)c => over(⏞ {a + b} ^n) + over(¯ ab) c
    (x+y)⏟n => under(⏟ {x + y} _n)
    →┬(k)+a┴b => arrow(→ ┬ k) + limit(a ┴ b)
    √x+√(x+1)y+√(3&x)+∛x => root(x) + root({x + 1}) y + root(3 & x) + root(3 & x)
    ∑_(i=1)^n▒(i^2)+1 => nary(∑ _{i = 1} ^n of script(i ^2)) + 1
    ∫_0^1 x+1=2 => nary(∫ _0 ^1 of {x + 1}) = 2
    sin x+sin^2 2x => func(sin of x) + func(script(sin ^2) of {2 x})
    sin(x)cos(y) => func(sin of ⟦( x )⟧) func(cos of ⟦( y )⟧)
    lim┬(x→0) f => func(lim _{x → 0} of f)
    basin x+max => basin ␣ x + max
    ■(a@b&c) => matrix[a & ∅ @ b & c]
    ■(a&&b)■() => matrix[a & ∅ & b] matrix[∅]
    ■(a+■x => ■ ( a + ■ x
    █(a=1@b=2) => array[a = 1 @ b = 2]
    ├[x => ⟦[ x .⟧
    ├(a∣b┤]├⟨ϕ|ψ┤⟩ => ⟦( a ¦ b ]⟧ ⟦⟨ ϕ ¦ ψ ⟩⟧
    y={█(a@b)┤+1 => y = ⟦{ array[a @ b] ┤⟧ + 1
    |x|+||y|| => ⟦| x |⟧ + ⟦| ⟦| y |⟧ |⟧
    [0,1)+P(A|B) => ⟦[ 0 , 1 )⟧ + P ⟦( A | B )⟧
    (a]b)(c => ⟦( a ]⟧ b ) ( c
    □(a+b)▭x ⟡(a+b) => box({a + b}) rect(x) phantom(⟡ {a + b})
    "if a/b"+"" => if␣a/b + ""
    \alpha+\sqrt(x)+\mathbfa => α + root(x) + 𝐚
    &a@b\frac => & a @ b\frac
  `;
  it.each(cases)('%s', (text, tree) => {
    expect(shownTree(new CUnicodeParser().Parse(text))).toBe(tree);
  });
});

describe('LaTeX text', () => {
  const cases = table`
    \frac{1}{2}+\frac12+\frac{a} => frac(1 2) + frac(1 2) + frac(a ∅)
    \binom nk+{a \over b} => ⟦( frac¦(n k) )⟧ + frac(a b)
    10^{-3}+1 2^n => script(10 ^{- 3}) + 1 script(2 ^n)
    mc^2+x^12+{ab}_1^{i+1} => m script(c ^2) + script(x ^1) 2 + script(ab _1 ^{i + 1})
    f'(x)+x^{\prime} => script(f ^′) ⟦( x )⟧ + script(x ^′)
    \pi ^2+ab _1 ^{i} => script(π ^2) + a script(b _1 ^i)
    \dbinom nk\bigl(a\bigr) => ⟦( frac¦(n k) )⟧ ⟦( a )⟧
    \bm x\not=\not\in\lesssim y => 𝒙 ≠ ∉ ≲ y
    \operatorname*{argmax}_x f => func(argmax _x of f)
    \xrightarrow[a]{b} => limit(under(→ b) ┬ a)
    {_1^2}X+{}_1^2Y => pre(_1 ^2 X) + pre(_1 ^2 Y)
    \sqrt x+\sqrt[3]{x+1}y => root(x) + root(3 & {x + 1}) y
    \sum_{i=1}^n i^2=5 => nary(∑ _{i = 1} ^n of script(i ^2)) = 5
    \int\limits_{a}^{b}{x}+1 => nary(∫ _a ^b of x) + 1
    \sin x+\sin^2 2x \cos(y) => func(sin of x) + func(script(sin ^2) of {2 x}) func(cos of ⟦( y )⟧)
    \lim_{x\to 0}f(x)+\max => func(lim _{x → 0} of {f ⟦( x )⟧}) + max
    \log\below{x}{y} => func(log _x of y)
    \hat x+\bar{\bar{x}} => accent(302 x) + accent(33f x)
    \overbrace{a+b}^n+\underbrace{x}_n => over(⏞ {a + b} ^n) + under(⏟ x _n)
    {\rightarrow\below{k}}\rightarrow => over(→ k) →
    \overset{a}{b}+c\below d => limit(b ┴ a) + limit(c ┬ d)
    \begin{pmatrix}a&b\\c\end{pmatrix} => matrix()[a & b @ c & ∅]
    \begin{matrix}a&b\\c&d\\\end{matrix} => matrix[a & b @ c & d]
    \begin{matrix}\\\end{matrix} => matrix[∅ @ ∅]
    \array{a\\b}\matrix{a&b} => array[a @ b] matrix[a & b]
    \ldiv{a}{b}+{a\atop b}\smash{x} => frac∕(a b) + frac¦(a b) phantom(⬍ x)
    \begin{array}{lc}a&b\end{array} => matrix[a & b]
    \begin{array}{xy}a&b\end{array} => matrix[xy a & b]
    \begin{aligned}a&=b\\c&=d\end{aligned} => array[a & = b @ c & = d]
    \left[\frac{a}{b}\right.^2 => script(⟦[ frac(a b) .⟧ ^2)
    \left\{x\middle|y\right\}+\langle x\mid y\rangle => ⟦\{ x ¦ y \}⟧ + ⟦\langle x ¦ y \rangle⟧
    |x|+\|y\|+[0,1) => ⟦| x |⟧ + ⟦‖ y ‖⟧ + ⟦[ 0 , 1 )⟧
    \text{if }\mathbf{ab}\mathbb R => if␣ 𝐚𝐛 ℝ
    a\bmod b\ c => a ␣mod␣ b ␣ c
    \operatorname{rank}(A)\rect{x}\box{y} => func(rank of ⟦( A )⟧) rect(x) box(y)
    \foo}{x^ => \foo } { x ^
    \overrightarrow{AB}+\overleftrightarrow x => accent(20d7 AB) + accent(20e1 x)
    \textbf{a over b}+\overx => a␣over␣b + ο verx
    x\limits_a^b+c\limits => limit(limit(x ┬ a) ┴ b) + c
    \left(x\begin{matrix}a&b => \left ( x \begin{matrix} a & b
  `;
  it.each(cases)('%s', (text, tree) => {
    expect(shownTree(new CLaTeXParser().Parse(text))).toBe(tree);
  });
});

describe('whatever is typed', () => {
  const long = 10_000;
  const twice = (open: string, close: string): string => open.repeat(long) + close.repeat(long);
  const cases = ['a/', 'a^', '√', '∑', '├', '■(', '(_', '⏟', '|a', '1.', '\\frac{', '\\left(', '\\over a', "a'"];
  it.each([...cases.map((part) => part.repeat(long)), twice('(_', ')'), twice('{', '}'), twice('(a', ')')])(
    'is read to its end: %.8s…',
    (text) => {
      for (const Parser of [CUnicodeParser, CLaTeXParser]) expect(new Parser().Parse(text).body).not.toEqual([]);
    },
  );
});
