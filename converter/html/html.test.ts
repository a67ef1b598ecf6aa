/*
 * Converts short pages to a whole package and compares the text of its main document with an
 * expected line. A helper opens the package and turns the elements of interest into single signs,
 * so each case is just a name, a page and a line.
 */
import { expect, test } from 'vitest';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { htmlToPackage } from './index.ts';

/** The text of the document that a page becomes, with a sign for each element that matters here. */
function textOf(page: string): string {
  const pack = ZipArchive.open(htmlToPackage(new TextEncoder().encode(page), () => undefined))!;
  // The signs have to be set before the last step, which drops every tag that is left. A paragraph
  // ends with |, a row with ;, a break is / and ^ is a vertically merged cell. Only spans of 2 to
  // 9 columns are shown.
  return new TextDecoder()
    .decode(pack.getFile('word/document.xml')!)
    .replace(/^.*?<w:body>|<\/w:body>.*$/gs, '')
    .replace(/<w:numId w:val="(\d+)"\/>/g, '#$1 ')
    .replace(/<w:gridSpan w:val="([2-9])"\/>/g, '$1*')
    .replace(/<w:vMerge[^>]*>/g, '^')
    .replace(/<a:blip r:embed[^>]*>/g, '(picture)')
    .replace(/<w:(?:bidi|bidiVisual)\/>/g, '←')
    .replace(/<w:jc w:val="right"\/>/g, '→')
    .replace(/<w:br\/>/g, '/')
    .replace(/<w:softHyphen\/>/g, '~')
    .replace(/<\/w:p>/g, '|')
    .replace(/<\/w:tr>/g, ';')
    .replace(/<[^>]*>/g, '');
}

const dot = 'R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7';
/**
 * The parts are joined by lines with the boundary, and the last case adds the closing one. In the
 * quoted text =C3=A9 is é, =3D is an equals sign, and = at a line's end joins the lines, which
 * here runs through the img tag.
 */
const archive = [
  'MIME-Version: 1.0\r\nContent-Type: multipart/related;\r\n boundary="x"\r\n',
  'Content-Type: text/html; charset="utf-8"\r\nContent-Transfer-Encoding: quoted-printable\r\n\r\n<p>caf=C3=A9 <img=\r\n src=3D"a.gif">',
  `Content-Location: a.gif\r\nContent-Transfer-Encoding: base64\r\n\r\n${dot}`,
].join('\r\n--x\r\n');

// In the case of merged cells, a reaches into the second row. There ^ stands for the continuing
// cell, whose empty paragraph shows no |, and 2*d spans both columns.
test.each([
  ['ends that nobody wrote', '<p>a <b> b</b>\n c<p>d<br>e', 'a b c|d/e|'],
  ['places where a word may break', '<p>soft&shy;ly', 'soft~ly|'],
  ['lists in lists', '<ul><li>a<ol><li>b<li>c</ol><li>d</ul>', '#1 a|#2 b|#2 c|#1 d|'],
  [
    'a link around blocks',
    'a <a href="x:y"><div>b</div>c</a> d',
    'a | HYPERLINK &quot;x:y&quot; b| HYPERLINK &quot;x:y&quot; c d|',
  ],
  [
    'marks of quotes that browsers show',
    'a <q>b <q>c</q></q> <q>“d”</q> <i lang="de-AT"><q>e</q></i>',
    'a “b ‘c’” “d” „e“|',
  ],
  ['merged cells', '<table><tr><td rowspan=2>a<td>b<tr><td>c<tr><td colspan=2>d</table>', '^a|b|;^c|;2*d|;'],
  ['a head without an end', '<html><head><title>x</title><meta charset=utf-8><p>a<body>b', 'a|b|'],
  [
    'a title, a style and a script without an end',
    '<head><title>x<style><!-- p{color:red} --><script>"<p>"</head><p>a<style>b{}<p>b',
    'a|b|',
  ],
  [
    'cells without a row, and words without a cell',
    '<table><th>a<td>b<tr><form><td>c</td> d<tr><font>e</font><td>f</tr><p>&nbsp;</p></table>g',
    'a|b|;c|d|;e|f|;g|',
  ],
  [
    'ends that belong to nothing',
    '<form><font><table><tr><td>a</font></td></form><td>b</td></div></tr><tr><td>c</td></td><td>d</table>e',
    'a|b|;c|d|;e|',
  ],
  ['lost signs between cells', '<table><tr><td>a</td>><td>b</td>"</tr></table>', 'a|b|;'],
  ['signs, and what nobody sees', '<style>p{color:red}</style><script>"<p>"</script>&euro;&ouml;&#9731;', '€ö☃|'],
  [
    'text from right to left',
    '<body dir=rtl><p align=right>a<p align=left>b<p dir=ltr>c<table><tr><td>d</table>',
    '←a|←→b|c|←←d|;',
  ],
  ['the letters of a page', '<pre>a\n  b</pre>', 'a/  b|'],
  ['a page with its pictures in one file', `${archive}\r\n--x--`, 'café (picture) |'],
])('%s', (_name, page, text) => {
  expect(textOf(page)).toBe(text);
});
