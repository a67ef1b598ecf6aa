// The vocabulary of typed equations: each table pairs words with the symbols they stand for, in the order in which a
// symbol's first word becomes the one written for it. Each is read when it is asked for, as few documents need them.

type Words = Record<string, string>;

/** A table of words and symbols, two columns after another. */
const words = (table: TemplateStringsArray) => (): Words => {
  const entries: Words = {};
  const cells = table.raw[0]!.trim().split(/\s+/u);
  for (let i = 0; i < cells.length; i += 2) entries[cells[i]!] = cells[i + 1]!;
  return entries;
};

/** The same for signs that no editor shows by themselves: they are given by their codes. */
const codes = (table: TemplateStringsArray) => (): Words => {
  const entries = words(table)();
  for (const [word, code] of Object.entries(entries)) entries[word] = String.fromCodePoint(Number.parseInt(code, 16));
  return entries;
};

export const operandWords = words`
  \aleph ℵ  \alpha α  \Alpha Α  \beta β  \beth ℶ  \bet ℶ  \chi χ  \daleth ℸ  \Dd ⅅ  \dd ⅆ  \degree °  \Delta Δ
  \delta δ  \ee ⅇ  \ell ℓ  \emptyset ∅  \epsilon ϵ  \eta η  \Gamma Γ  \G Γ  \gamma γ  \gimel ℷ  \hbar ℏ  \ii ⅈ  \Im ℑ
  \imath ı  \inc ∆  \iota ι  \jj ⅉ  \jmath ȷ  \kappa κ  \Lambda Λ  \lambda λ  \mu μ  \nabla ∇  \nu ν  \Omega Ω  \omega ω
  \partial ∂  \Phi Φ  \phi φ  \Psi Ψ  \psi ψ  \Re ℜ  \rho ρ  \Sigma Σ  \sigma σ  \tau τ  \Theta Θ  \theta θ  \Upsilon Υ
  \upsilon υ  \varepsilon ε  \varphi φ  \varpi ϖ  \varrho ϱ  \varsigma ς  \vartheta ϑ  \wp ℘  \Xi Ξ  \xi ξ  \zeta ζ
  \Beta Β  \Epsilon Ε  \Zeta Ζ  \Eta Η  \Iota Ι  \Kappa Κ  \Mu Μ  \Nu Ν  \O Ο  \o ο  \pi π  \Pi Π  \Rho Ρ  \Tau Τ  \Chi Χ
  \to →
`;

export const openBracketWords = words`
  \begin 〖  \langle ⟨  \lbrace {  \lbrack [  \lceil ⌈  \lfloor ⌊  \lbbrack ⟦  \lmoust ⎰  \bra ⟨  \{ \{
  { {  ( (  ⟨ ⟨  [ [  ⌈ ⌈  ⌊ ⌊  ⟦ ⟦  ⎰ ⎰
`;

export const closeBracketWords = words`
  \end 〗  \rangle ⟩  \ket ⟩  \rbrace }  \rbrack ]  \rceil ⌉  \rfloor ⌋  \Rbrack ⟧
  } }  ) )  ⟩ ⟩  ] ]  ⌉ ⌉  ⌋ ⌋  ⟧ ⟧
`;

export const stretchWords = words`
  \dashv ⊣  \gets ←  \hookleftarrow ↩  \hookrightarrow ↪  \Leftarrow ⇐  \leftarrow ←  \leftharpoondown ↽  \leftharpoonup ↼
  \Leftrightarrow ⇔  \leftrightarrow ↔  \mapsto ↦  \models ⊨  \Rightarrow ⇒  \rightarrow →  \rightharpoondown ⇁
  \rightharpoonup ⇀  \vdash ⊢
`;

/** Arrows that Unicode text knows by their words too. */
export const unicodeStretchWords = words`
  \leftarrow ←  \leftharpoondown ↽  \leftharpoonup ↼  \leftrightarrow ↔
`;

export const naryWords = words`
  \amalg ∐  \aoint ∳  \bigcap ⋂  \bigcup ⋃  \bigodot ⨀  \bigoplus ⨁  \bigotimes ⨂  \bigsqcup ⨆  \biguplus ⨄  \bigvee ⋁
  \bigwedge ⋀  \coint ∲  \iiiint ⨌  \iiint ∭  \iint ∬  \int ∫  \oiiint ∰  \oiint ∯  \oint ∮  \prod ∏  \sum ∑
  \coprod ∐
`;

export const accentWords = codes`
  \hat 302  \widehat 302  \check 30C  \tilde 303  \widetilde 303  \acute 301  \grave 300  \dot 307  \ddddot 20DC
  \ddot 308  \dddot 20DB  \breve 306  \bar 305  \Bar 33F  \vec 20D7  \lhvec 20D0  \hvec 20D1  \tvec 20E1  \lvec 20D6
  \ubar 332  \Ubar 333  \overrightarrow 20D7  \overleftarrow 20D6  \overleftrightarrow 20E1  \mathring 30A
`;

export const matrixWords = words`\matrix ■  \eqarray █`;

const namedSpaces = codes`
  \nbsp A0  \numsp 2007  \emsp 2003  \ensp 2002  \vthicksp 2004  \thicksp 2005  \medsp 205F  \thinsp 2009  \hairsp 200A
  \zwsp 200B  \zwnj 200C
`;
export const spaceWords = (): Words => ({
  ...namedSpaces(),
  ' ': ' ',
  '\\ ': ' ',
  '\\quad': '\u2000',
});

export const horizontalBracketWords = words`
  \overparen ⏜  \underparen ⏝  \overbrace ⏞  \overline ¯  \underbar ▁  \overbar ¯  \underbrace ⏟  \overshell ⏠
  \undershell ⏡  \overbracket ⎴  \underbracket ⎵  \underline ▁
`;

export const fontWords = (): string[] =>
  String.raw`
  \mathcal \mathsf \mathrm \mathit \mathfrak \mathbfcal \mathbf \mathbb \sf \script \scr \rm \oldstyle \mathtt
  \mathsfit \mathsfbfit \mathsfbf \mathbfit \mathbffrak \it \fraktur \frak \double
`
    .trim()
    .split(/\s+/u);

/** Signs between two operands, and before one. */
export const operatorWords = words`
    \pm ±  \mp ∓  \times ×  \div ÷  \cdot ⋅  \ast ∗  \star ⋆  \bullet ∙  \circ ∘  \infty ∞
    \leq ≤  \le ≤  \geq ≥  \ge ≥  \neq ≠  \ne ≠  \equiv ≡  \approx ≈  \cong ≅  \simeq ≃  \sim ∼  \asymp ≍  \doteq ≐
    \propto ∝  \ll ≪  \gg ≫  \prec ≺  \succ ≻  \preceq ≼  \succeq ≽  \subset ⊂  \supset ⊃  \subseteq ⊆  \supseteq ⊇
    \nsubseteq ⊈  \nsupseteq ⊉  \subsetneq ⊊  \supsetneq ⊋  \sqsubseteq ⊑  \sqsupseteq ⊒  \sqsubset ⊏  \sqsupset ⊐
    \in ∈  \ni ∋  \notin ∉  \notcontain ∌  \contain ∋  \nsim ≁  \nless ≮  \ngtr ≯  \leqslant ⩽  \geqslant ⩾  \triangleq ≜
    \cap ∩  \cup ∪  \sqcap ⊓  \sqcup ⊔  \uplus ⊎  \wedge ∧  \land ∧  \vee ∨  \lor ∨  \setminus ∖  \oplus ⊕
    \ominus ⊖  \otimes ⊗  \oslash ⊘  \odot ⊙  \wr ≀  \parallel ∥  \perp ⊥  \therefore ∴  \because ∵  \ratio ∶
    \Longleftarrow ⟸  \Longrightarrow ⟹  \Longleftrightarrow ⟺  \longleftarrow ⟵  \longrightarrow ⟶
    \longleftrightarrow ⟷  \longmapsto ⟼  \implies ⟹  \iff ⟺  \uparrow ↑  \downarrow ↓  \updownarrow ↕  \Uparrow ⇑
    \Downarrow ⇓  \Updownarrow ⇕  \nearrow ↗  \searrow ↘  \swarrow ↙  \nwarrow ↖  \rightleftharpoons ⇌
    \leftrightharpoons ⇋  \bowtie ⋈  \vartriangleleft ⊲  \vartriangleright ⊳  \lhd ⊲  \rhd ⊳
    \lt <  \gt >  \leqq ≦  \geqq ≧  \nleq ≰  \ngeq ≱  \lesssim ≲  \gtrsim ≳  \lessgtr ≶  \gtrless ≷  \approxeq ≊
    \coloneqq ≔  \owns ∋  \nmid ∤  \nparallel ∦  \trianglelefteq ⊴  \trianglerighteq ⊵  \vDash ⊨  \Vdash ⊩
    \smile ⌣  \frown ⌢  \leadsto ⇝  \rightsquigarrow ⇝  \multimap ⊸  \ltimes ⋉  \rtimes ⋊  \dotplus ∔
    \boxplus ⊞  \boxminus ⊟  \boxtimes ⊠  \boxdot ⊡  \circledast ⊛  \colon :
`;

const namedSigns = words`
    \forall ∀  \exists ∃  \nexists ∄  \neg ¬  \lnot ¬  \top ⊤  \bot ⊥  \angle ∠  \measuredangle ∡  \triangle △
    \ldots …  \dots …  \cdots ⋯  \vdots ⋮  \ddots ⋱  \rddots ⋰  \checkmark ✓  \dagger †  \ddagger ‡  \diamond ⋄
    \Diamond ◇  \Box □  \surd √  \flat ♭  \natural ♮  \sharp ♯  \clubsuit ♣  \diamondsuit ♢  \heartsuit ♡  \spadesuit ♠
    \# #  \% %  \$ $  \& &  \_ _  \copyright ©  \pounds £  \AA Å  \varnothing ∅  \digamma Ϝ  \complement ∁  \mho ℧
    \square □  \blacksquare ■  \bigstar ★  \prime ′  \pprime ″  \ppprime ‴  \pppprime ⁗
    \varkappa ϰ  \eth ð  \hslash ℏ  \lozenge ◊  \bigcirc ○  \vartriangle △  \blacktriangle ▴  \S §  \P ¶  \yen ¥
    \cdotp ·  \ldotp .  \textasciitilde ~
`;
const narrowSpaces = codes`\, 2009  \: 205F  \; 2005  \! 200B  \> 205F`;
/** Signs of their own, and the escapes of signs that mean something in LaTeX. */
export const otherWords = (): Words => ({
  ...namedSigns(),
  ...narrowSpaces(),
  '~': '\u00a0',
  '\\qquad': '\u2003\u2003',
});

export const enclosingWords = words`\vert |  \Vert ‖  \norm ‖  \| ‖  \lvert |  \rvert |  \lVert ‖  \rVert ‖`;
export const specialBracketWords = words`\open ├  \close ┤`;
export const phantomWords = words`
  \phantom ⟡  \hphantom ⬄  \vphantom ⇳  \smash ⬍  \asmash ⬆  \dsmash ⬇  \hsmash ⬌
`;
export const radicalWords = words`\sqrt √  \cbrt ∛  \qdrt ∜`;
export const invisibleWords = codes`\funcapply 2061  \itimes 2062  \isep 2063  \iplus 2064`;
export const delimiterWords = words`\mid ∣  \vbar │`;
export const placementWords = words`\below ┬  \above ┴`;

/** Fraction signs by their words; a command that takes two arguments stands for no sign. */
const fractionSigns = words`\sdiv ⁄  \ndiv ⊘  \ldiv ∕  \atop ¦`;
export const divideWords = (): Words => ({ ...fractionSigns(), '/': '/' });
export const fractionCommands = [
  '\\frac',
  '\\dfrac',
  '\\tfrac',
  '\\cfrac',
  '\\sfrac',
  '\\binom',
  '\\dbinom',
  '\\tbinom',
];

/** Commands that only choose the size of what follows: equations have their own. */
export const sizeCommands: readonly string[] = ['big', 'Big', 'bigg', 'Bigg'].flatMap((name) =>
  ['', 'l', 'm', 'r'].map((side) => `\\${name}${side}`),
);
