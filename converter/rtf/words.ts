/*
 * Lookup tables, built once when the module loads, that sort RTF control words by what they act
 * on. The sets answer whether a word belongs to a group; the records also say what it turns into.
 * Keys are names as readTokens yields them, without backslash or number and in the case of the
 * file. usualWords is joined from three of the sets, so it must stay below them.
 */
import { named } from '#pravik/common/base/named.ts';
import type { Information } from '../properties/newInformation.ts';

// The control words of files, by what they concern

const words = (text: string): ReadonlySet<string> => new Set(text.trim().split(/\s+/));

/** Groups whose letters are no text of the document. */
export const hidden = words(`
  generator themedata colorschememapping datastore latentstyles rsidtbl xmlnstbl
  mmathPr wgrffmtfilter pgptbl filetbl nonshppict nonesttables mmathPict listtext panose falt fchars
  lchars
  template passwordhash NeXTGraphic protusertbl
`);
/**
 * Words that stand for one character of text. The keys that are signs work because readTokens
 * names a word after the sign behind its backslash: \{ arrives here as the word {, while a bare
 * brace opens a group.
 */
export const letters: Readonly<Record<string, string>> = named({
  '~': '\u00a0',
  _: '\u2011',
  emdash: '—',
  endash: '–',
  lquote: '‘',
  rquote: '’',
  ldblquote: '“',
  rdblquote: '”',
  bullet: '•',
  emspace: '\u2003',
  qmspace: '\u2005',
  zwbo: '\u200b',
  zwnbo: '\u2060',
  enspace: '\u2002',
  zwj: '\u200d',
  zwnj: '\u200c',
  ltrmark: '\u200e',
  rtlmark: '\u200f',
  '{': '{',
  '}': '}',
  '\\': '\\',
});
/** What parts notes from the text above, and those that go on from another page. */
export const separators: Readonly<Record<string, string>> = named({
  chftnsep: 'w:separator',
  chftnsepc: 'w:continuationSeparator',
});
/**
 * RTF switches these on without a number and off with 0. readTokens gives null for \b and 0 for
 * \b0, so null must not be taken for off.
 */
export const toggles = words(`
  b i caps scaps strike striked outl shad embo impr v spv ul ulhair uld uldash uldashd uldashdd uldb ulth ulw
  ulwave ulhwave ululdbwave ulthd ulthdash ulthdashd ulthdashdd ulldash ulthldash super sub
`);
/**
 * The number carries the meaning of most of these: \fs24 is a size in half points, so 12 points.
 */
export const textWords = words(
  `f fs af afs ab ai dbf cf cb chcbpat chcfpat chshdng ulc kerning highlight expndtw charscalex up dn cs rtlch lang langfe alang noproof
  webhidden animtext accnone accdot acccomma acccircle accunderdot fittext horzvert twoinone
  chbghoriz chbgvert chbgfdiag chbgbdiag chbgcross chbgdcross chbgdkhoriz chbgdkvert chbgdkfdiag chbgdkbdiag chbgdkcross
  chbgdkdcross
  crauth crdate cgrid revised deleted revauth revdttm revauthdel revdttmdel mvf mvt mvauth mvdate`,
);
/**
 * Lengths among these are in twentieths of a point: \li720 indents by 36 points. A word added here
 * also enters usualWords, so it must not mean something else in another place of the text.
 */
export const paragraphWords = words(`
  li ri fi sb sa sl slmult s keepn keep pagebb intbl itap ls ilvl cbpat qc qr qj qd rtlpar
  prauth prdate outlinelevel contextualspace lin rin sbauto saauto noline hyphpar nowidctlpar shading cfpat
  dropcapli dropcapt absw absh dxfrtext dfrmtxtx dfrmtxty phmrg phpg phcol pvmrg pvpg pvpara nowrap
  qk qt lisb lisa faauto fahang facenter faroman favar fafixed nocwrap nowwrap nooverflow indmirror nosnaplinegrid
  bghoriz bgvert bgfdiag bgbdiag bgcross bgdcross bgdkhoriz bgdkvert bgdkfdiag bgdkbdiag bgdkcross bgdkdcross
  aspalpha aspnum toplinepunct culi curi cufi absnoovrlp abslock
  frmtxtbrl frmtxbtlr frmtxlrtbv frmtxtbrlv txbxtwno txbxtwalways txbxtwfirstlast txbxtwfirst txbxtwlast
  posx posnegx posxc posxi posxo posxl posxr posy posnegy posyt posyb posyc posyin posyout
`);
/** Most words of most files are of these, which mean the same everywhere in the text. */
export const usualWords = new Set([...toggles, ...textWords, ...paragraphWords, 'plain', 'pard']);
/**
 * Words that exclude each other. Formatting has an entry per word, so KnownFormattings.with alone
 * would keep qc beside a later qr.
 */
export const alignments = ['qc', 'qr', 'qj', 'qd', 'ql', 'qt'];
/**
 * In RTF the kind comes before the \tx that gives the tab its place. A left tab has no word of its
 * own.
 */
export const tabKinds: Readonly<Record<string, string>> = named({ tqr: 'right', tqc: 'center', tqdec: 'decimal' });
/**
 * These too come before the place of their tab, as in \tldot\tqr\tx9000.
 */
export const leaders: Readonly<Record<string, string>> = named({
  tldot: 'dot',
  tlhyph: 'hyphen',
  tlul: 'underscore',
  tlth: 'heavy',
  tlmdot: 'middleDot',
});
/** Those of tabs that name a place of the line themselves. */
export const placedLeaders: Readonly<Record<string, string>> = named({
  ptablnone: 'none',
  ptabldot: 'dot',
  ptablminus: 'hyphen',
  ptabluscore: 'underscore',
  ptablmdot: 'middleDot',
});
/** What a file says about itself. */
export const informationWords: Readonly<Record<string, keyof Information>> = named({
  title: 'title',
  subject: 'subject',
  author: 'creator',
  keywords: 'keywords',
  doccomm: 'description',
  category: 'category',
  operator: 'lastModifiedBy',
  company: 'company',
  manager: 'manager',
});
/**
 * Left pages are the even ones. The plain word and the one for right pages share the type default.
 */
export const headerKinds: Readonly<Record<string, readonly [part: 'header' | 'footer', type: string]>> = named({
  header: ['header', 'default'],
  headerr: ['header', 'default'],
  headerl: ['header', 'even'],
  headerf: ['header', 'first'],
  footer: ['footer', 'default'],
  footerr: ['footer', 'default'],
  footerl: ['footer', 'even'],
  footerf: ['footer', 'first'],
});
/**
 * These hold for one section, and many have a twin for the whole document in documentWords:
 * marglsxn beside margl, pgnstarts beside pgnstart.
 */
export const sectionWords = words(`
  srauth srdate psz sectunlocked pgwsxn pghsxn marglsxn margrsxn margtsxn margbsxn lndscpsxn cols colsx linebetcol titlepg headery
  footery sbknone sbkcol sbkeven sbkodd sbkpage pgnstarts pgnrestart guttersxn
  linemod linex linestarts linerestart lineppage linecont pgndec pgnucrm pgnlcrm pgnucltr pgnlcltr
  vertalt vertalc vertalb vertalj rtlsect stextflow sectlinegrid sectspecifyl sectspecifycl binfsxn binsxn pgbrdropt
  pgnhn pgnhnsh pgnhnsp pgnhnsc pgnhnsm pgnhnsn sftnstart saftnstart sftnrestart sftnrstpg saftnrestart sftnnar sftnnalc
  sftnnauc sftnnrlc sftnnruc sftnnchi saftnnar saftnnalc saftnnauc saftnnrlc saftnnruc saftnnchi
`);
/** The code pages of files that do not come from the usual system. */
export const olderSets: Readonly<Record<string, number>> = named({ mac: 10000, pc: 437, pca: 850 });
/**
 * Settings of the whole file. Names differ from those of sections by as little as one letter, so
 * compare both sets before adding one.
 */
export const documentWords = words(`
  nocolbal spltpgpar lytcalctblwd dntblnsbdb noultrlspc expshrtn nolnhtadjtbl cocoartf paperw paperh margl margr margt margb landscape deftab facingp deff deflang deflangfe adeflang
  ansicpg gutter margmirror pgnstart hyphauto htmautsp ftnstart aftnstart ftnrestart ftnrstpg aftnrestart ftnnar ftnnalc ftnnauc
  ftntj rtlgutter gutterprl hyphhotz hyphconsec hyphcaps revisions formprot revprot annotprot readprot enforceprot
  ftnnrlc ftnnruc ftnnchi aftnnar aftnnalc aftnnauc aftnnrlc aftnnruc aftnnchi
`);
