import { beforeAll, describe, expect, it, onTestFinished, vi } from 'vitest';
import { useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { openDocument as open, p, run, section, table, ten } from '../../../../tests/openedDocument.ts';
import '../../../common/index.ts';
import { setEditor, setHistory } from '../../../common/base/globals.ts';
import type { EditorApi } from '../../../common/base/services.ts';
import { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import { RendererType } from '../../../common/graphics/constants.ts';
import { countAutoNumbers } from '../../fields/AutoNumbers.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import type { CTable } from '../../table/CTable.ts';
import type { CDocument } from '../CDocument.ts';

beforeAll(useFontPack);

const points = (mm: number): number => Math.round((mm * 72) / 25.4);

const tenths = (mm: number): number => Math.round((mm * 720) / 25.4) / 10;

/** Notes the lines and the texts that a page is drawn with, in points. */
class Notes extends CGraphicsBase {
  readonly lines: string[] = [];
  readonly texts: string[] = [];
  readonly letters: string[] = [];
  private dash = '';

  constructor(type: RendererType = RendererType.PDF) {
    super(type, true);
  }
  override p_dash(lengths: readonly number[] | null): void {
    this.dash = lengths ? ` dash ${lengths.map(points)}` : '';
  }
  override drawHorLine(_align: number, y: number, x: number, r: number, width: number): void {
    this.lines.push(`- ${[x, y, r].map(points)} w${tenths(width)}${this.dash}`);
  }
  override drawHorLineExt(align: 0 | 1 | 2, y: number, x: number, r: number, width: number): void {
    this.drawHorLine(align, y, x, r, width);
  }
  override drawVerLine(_align: number, x: number, y: number, b: number, width: number): void {
    this.lines.push(`| ${[x, y, b].map(points)} w${tenths(width)}${this.dash}`);
  }
  override TableRect(x: number, y: number, w: number, h: number): void {
    this.lines.push(`# ${[x, y, w, h].map(points)}`);
  }
  override drawImage(_source: string, x: number, y: number, w: number, h: number): void {
    this.texts.push(`picture ${[x, y, w, h].map(points)}`);
  }
  override FillTextCode(x: number, y: number, code: number): void {
    this.texts.push(`${String.fromCodePoint(code)} ${points(x)},${points(y)}`);
  }
  override tg(_glyph: number, x: number, y: number, codes: readonly number[] | null): void {
    const turned = Math.abs(this.m_oTransform.shy) > 0.5 ? ' turned' : '';
    this.letters.push(`${String.fromCodePoint(...(codes ?? []))} ${points(x)},${points(y)}${turned}`);
  }
  override ds(): void {
    this.texts.push('an outline');
  }
  override df(): void {
    this.texts.push('a fill');
  }
}

function draw(document: CDocument, page = 0, type?: RendererType): Notes {
  const notes = new Notes(type);
  document.DrawPage(page, notes);
  return notes;
}
const linesOf = (document: CDocument): string[] => draw(document).lines;
const lettersOf = (document: CDocument): string[] => draw(document).letters;
const textsOf = (document: CDocument): string[] => draw(document).texts;

/** Where the first lines of paragraphs begin, and how high they are. */
const linesAt = (document: CDocument): string[] =>
  (document.Content as Paragraph[]).map(({ Pages, Lines }) => {
    const { Metrics, Y } = Lines[0]!;
    return `${points(Pages[0]!.Y + Y)} ${points(Metrics.Ascent + Metrics.Descent)}`;
  });

/** The ends of lines as far as text is seen, and the places of drawings. */
const endsOf = (document: CDocument): string[] =>
  (document.Content as Paragraph[]).flatMap(({ Lines }) =>
    // Without the mark of a break, which nobody sees.
    Lines.map(({ Ranges }) => String(points(Ranges.at(-1)!.XEndVisible - Ranges.at(-1)!.WBreak))),
  );
const drawingsOf = (document: CDocument): string[] =>
  document.GetAllDrawingObjects().map(({ X, Y }) => `${[X, Y].map(points)}`);
const sizesOf = (document: CDocument): string[] =>
  (document.Content[0] as Paragraph).Content.map((item) => String((item as ParaRun).Get_CompiledPr(false).FontSize));

const box = (top: number, more = ''): string =>
  `<w:r><w:pict><v:rect style="position:absolute;margin-left:0;margin-top:${top}pt;width:100pt;height:30pt;mso-position-vertical-relative:text${more}"><w10:wrap type="topAndBottom"/></v:rect></w:pict></w:r>`;
const drawn = (text: string, drawing: string): string => `<w:p><w:pPr>${ten}</w:pPr>${drawing}${run(text)}</w:p>`;
const free = '<w:spacing w:before="0" w:after="0"/>';
const fonts = (name: string): string => `<w:rFonts w:ascii="${name}" w:hAnsi="${name}"/><w:sz w:val="40"/>`;
const mixed = (...names: string[]): string =>
  `<w:p><w:pPr>${free}</w:pPr>${names.map((name) => run('a', fonts(name))).join('')}</w:p>`;

const border = (name: string, kind: string, size = 8): string =>
  `<w:${name} w:val="${kind}" w:sz="${size}" w:space="0" w:color="000000"/>`;
const fieldMark = (type: string): string => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
const styles =
  '<w:style w:type="paragraph" w:styleId="Web"><w:name w:val="Normal (Web)"/><w:pPr><w:spacing w:before="100" w:beforeAutospacing="1"/></w:pPr></w:style><w:style w:type="paragraph" w:styleId="Struck"><w:name w:val="Struck"/><w:rPr><w:strike/></w:rPr></w:style>';
const within = (more: string): string => section().replace('</w:sectPr>', `${more}</w:sectPr>`);
const upright =
  '<w:r><w:drawing><wp:inline><wp:extent cx="254000" cy="508000"/><wp:docPr id="1" name="a"/><a:graphic><a:graphicData uri="http://schemas.microsoft.com/office/word/2010/wordprocessingShape"><wps:wsp><wps:cNvSpPr/><wps:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="254000" cy="508000"/></a:xfrm><a:prstGeom prst="rect"/></wps:spPr><wps:bodyPr/></wps:wsp></a:graphicData></a:graphic></wp:inline></w:drawing></w:r>';
const coded = (...codes: string[]): string =>
  `<w:p><w:pPr>${free}</w:pPr>${fieldMark('begin')}${codes.map((code) => `<w:r><w:rPr>${fonts('Times New Roman')}</w:rPr><w:instrText xml:space="preserve">${code}</w:instrText></w:r>`).join('')}${fieldMark('end')}</w:p>`;
const numbered = section().replace('</w:sectPr>', '<w:lnNumType w:countBy="2" w:restart="continuous"/></w:sectPr>');

describe('small documents look as written', () => {
  it.each<[name: string, body: string, look: (document: CDocument) => string[], expected: string[], more?: string]>([
    [
      'letters in two rows have both their brackets, though a space ends them',
      `<w:p><w:pPr>${free}</w:pPr><w:r><w:rPr>${fonts('Courier New')}<w:eastAsianLayout w:id="1" w:combine="1" w:combineBrackets="round"/></w:rPr><w:t xml:space="preserve">abc </w:t></w:r></w:p>`,
      lettersOf,
      ['( 25,37', 'a 0,0', 'b 0,0', 'c 0,0', ') 49,37'],
    ],
    [
      'a row has lines of its own in a table without any',
      table(p('a')).replace(
        '<w:tr>',
        `<w:tr><w:tblPrEx><w:tblBorders>${border('top', 'single')}</w:tblBorders></w:tblPrEx>`,
      ) + p(''),
      linesOf,
      ['- 25,20,275 w1'],
    ],
    [
      'a double line is two',
      p('a', `<w:pBdr>${border('bottom', 'double')}</w:pBdr>${ten}`),
      linesOf,
      ['- 25,30,275 w1', '- 25,32,275 w1'],
    ],
    [
      'no line strikes out what an equation lacks',
      `<w:p><w:pPr><w:pStyle w:val="Struck"/>${ten}</w:pPr><m:oMath><m:f><m:num><m:r><m:t>x</m:t></m:r></m:num><m:den/></m:f></m:oMath></w:p>`,
      linesOf,
      ['- 145,25,155 w0.6', '- 147,19,153 w0.6'],
    ],
    [
      'a dashed line has gaps',
      p('a', `<w:pBdr>${border('bottom', 'dashed')}</w:pBdr>${ten}`),
      linesOf,
      ['- 25,31,275 w1 dash 4,3'],
    ],
    [
      'text is underlined in several ways',
      `<w:p><w:pPr>${ten}</w:pPr>${run('a', '<w:u w:val="double"/>')}${run('b', '<w:u w:val="thick"/>')}</w:p>`,
      linesOf,
      ['- 25,28,29 w0.6', '- 25,30,29 w0.6', '- 29,29,34 w1.1'],
    ],
    [
      'hidden text takes no room beside underlined text',
      `<w:p><w:pPr>${ten}</w:pPr>${run('hidden', '<w:vanish/><w:u w:val="single"/>')}${run('a', '<w:u w:val="thick"/>')}</w:p>`,
      linesOf,
      ['- 25,29,29 w1.1'],
    ],
    ['every second line shows its number', p('a').repeat(4), textsOf, ['2 2,38', '4 2,58'], numbered],
    [
      'a line is as high as asked, with its text at the foot',
      p('a', '<w:spacing w:before="0" w:after="0" w:line="600" w:lineRule="atLeast"/>') + p('b'),
      linesAt,
      ['48 30', '58 10'],
    ],
    [
      'space that a paragraph leaves out before others of its style takes nothing from theirs',
      p('a', `<w:contextualSpacing/>${ten.replace('w:after="0"', 'w:after="200"')}`) +
        p('b', ten.replace('w:before="0"', 'w:before="300"')),
      linesAt,
      ['28 10', '53 10'],
    ],
    [
      'tabs are half an inch apart where the file says nothing',
      p('a').replace('</w:p>', `<w:r>${'<w:tab/>'.repeat(4)}<w:t>b</w:t></w:r></w:p>`),
      endsOf,
      ['179'],
    ],
    [
      'two fonts make a line no higher than the higher one',
      mixed('Times New Roman') + mixed('Courier New') + mixed('Times New Roman', 'Courier New'),
      linesAt,
      ['39 23', '60 23', '83 24'],
    ],
    [
      'a drawing stands where its paragraph would, whose text was pushed down',
      drawn('a', box(12)) + drawn('b', box(40)),
      drawingsOf,
      ['25,32', '25,70'],
    ],
    [
      'text that a drawing has pushed down keeps the space before it',
      drawn('', box(12)) + p('b', ten.replace('w:before="0"', 'w:before="100"')),
      linesAt,
      ['28 10', '75 10'],
    ],
    [
      'a paragraph that holds but a drawing is as high as its own sign',
      `<w:p><w:pPr>${free}<w:rPr><w:sz w:val="8"/></w:rPr></w:pPr>${box(8)}</w:p>${p('b')}`,
      linesAt,
      ['24 5', '66 10'],
    ],
    [
      'behind a break, text begins below what floats',
      `<w:p><w:pPr>${ten}</w:pPr>${box(0).replace('topAndBottom', 'square')}${run('a')}<w:r><w:br w:clear="all"/></w:r>${run('b')}</w:p>${p('c')}`,
      linesAt,
      ['28 10', '68 10'],
    ],
    [
      'a row is as high as the drawing that floats in it',
      table(drawn('a', box(20)))
        .replace('</w:tbl>', `</w:tbl>${p('b')}`)
        .replace('topAndBottom', 'square'),
      (document) => [String(points((document.Content[1] as Paragraph).Pages[0]!.Y))],
      ['70'],
    ],
    [
      'a frame stands at the foot of the page',
      p(
        'a',
        '<w:framePr w:w="1000" w:hRule="exact" w:h="400" w:wrap="around" w:hAnchor="margin" w:xAlign="left" w:yAlign="bottom"/>' +
          ten,
      ) + p('b'),
      linesAt,
      ['168 10', '28 10'],
    ],
    [
      'text goes on right below a text box that is as high as its text',
      drawn(
        'a',
        box(10)
          .replace('height:30pt', 'height:90pt')
          .replace(
            '<w10',
            `<v:textbox style="mso-fit-shape-to-text:t"><w:txbxContent>${p('b')}</w:txbxContent></v:textbox><w10`,
          ),
      ) + p('c'),
      linesAt,
      ['28 10', '56 10'],
    ],
    [
      'a space of its own ends the automatic one of its style',
      p('a') + p('b', `<w:pStyle w:val="Web"/><w:spacing w:before="0" w:line="200" w:lineRule="exact"/>`),
      linesAt,
      ['28 10', '38 10'],
    ],
    [
      'a justified line is full before a break',
      `<w:p><w:pPr><w:jc w:val="both"/>${ten}</w:pPr>${run('a b')}<w:r><w:br/></w:r>${run('a b')}</w:p>`,
      endsOf,
      // The sign of the break stands behind the margin at 275.
      ['275', '41'],
    ],
    [
      'justified text leaves no room between a bracket and what it opens',
      `<w:p><w:pPr><w:jc w:val="both"/>${ten}</w:pPr>${run('漢「字')}<w:r><w:br/></w:r></w:p>`,
      lettersOf,
      ['漢 25,28', '「 255,28', '字 265,28'],
    ],
    [
      'hollow letters are lines alone',
      `<w:p><w:pPr>${ten}</w:pPr>${run('a', '<w:outline/>')}</w:p>`,
      textsOf,
      ['an outline'],
    ],
    [
      'pairs of letters move together from the size on that the text names',
      ['0', '40', '42']
        .map((size) => `<w:p><w:pPr>${ten}</w:pPr>${run('AVAV', `${fonts('Arial')}<w:kern w:val="${size}"/>`)}</w:p>`)
        .join(''),
      endsOf,
      ['83', '78', '83'],
    ],
    [
      'columns of one height leave no line alone',
      p('a') +
        p('a '.repeat(30)) +
        p(
          'b',
          `${ten}<w:sectPr><w:cols w:num="2"/><w:pgSz w:w="6000" w:h="4000"/><w:pgMar w:top="400" w:bottom="400" w:left="500" w:right="500"/></w:sectPr>`,
        ) +
        p('c'),
      (document) => (document.Content as Paragraph[]).map(({ Lines, Pages }) => `${Lines.length} ${Pages.length}`),
      ['1 1', '2 1', '1 2', '1 1'],
      section('<w:type w:val="continuous"/>'),
    ],
    [
      'a field looks like its result',
      `<w:p><w:fldSimple w:instr=" PAGE ">${run('1', '<w:sz w:val="16"/>')}</w:fldSimple></w:p>`,
      sizesOf,
      ['8', '8', '10', '10'],
    ],
    [
      'letters are as wide as asked',
      ['100', '200', '50']
        .map(
          (width) => `<w:p><w:pPr>${ten}</w:pPr>${run('a b', `${fonts('Courier New')}<w:w w:val="${width}"/>`)}</w:p>`,
        )
        .join(''),
      endsOf,
      ['66', '102', '48'],
    ],
    [
      'text is as wide as asked, over several runs, or as its cell',
      `<w:p><w:pPr>${ten}</w:pPr>${['ab', 'c'].map((text) => run(text, `${fonts('Courier New')}<w:fitText w:val="1000" w:id="5"/>`)).join('')}${run('d', fonts('Courier New'))}</w:p>` +
        table(`<w:p><w:pPr>${ten}</w:pPr>${run('ab c', fonts('Courier New'))}</w:p>`).replace(
          '<w:tcPr/>',
          '<w:tcPr><w:tcFitText/></w:tcPr>',
        ),
      lettersOf,
      ['a 25,27', 'b 44,27', 'c 63,27', 'd 75,27', 'a 30,37', 'b 106,37', 'c 258,37'],
    ],
    [
      'text stands in the middle of its page',
      p('a') + p('b'),
      linesAt,
      ['98 10', '108 10'],
      within('<w:vAlign w:val="center"/>'),
    ],
    [
      'paragraphs of a full page reach down to its foot',
      p('a', ten.replace('200', '500')).repeat(8),
      linesAt,
      ['43 25', '70 25', '97 25', '124 25', '151 25', '178 25', '205 25', '68 25'],
      within('<w:vAlign w:val="both"/>'),
    ],
    [
      'the first column is the one on the right',
      p('a') + p('b').replace('<w:r>', '<w:r><w:br w:type="column"/></w:r><w:r>'),
      lettersOf,
      ['a 155,28', 'b 25,28'],
      within('<w:cols w:num="2" w:space="200"/><w:bidi/>'),
    ],
    [
      'text goes on behind a heading whose mark is hidden',
      p('a', `${ten}<w:rPr><w:vanish/></w:rPr>`) + p('b') + p('c'),
      lettersOf,
      ['a 25,28', 'b 29,28', 'c 25,38'],
    ],
    [
      'an empty cell takes no room where its mark takes none',
      table(p('')).replace('<w:tcPr/>', '<w:tcPr><w:hideMark/></w:tcPr>') + p('a'),
      (document) => [String(points((document.Content[1] as Paragraph).Pages[0]!.Y))],
      ['20'],
    ],
    [
      'indents and spaces are counted in letters and lines',
      p('a', '<w:spacing w:beforeLines="100" w:line="200" w:lineRule="exact"/><w:ind w:firstLineChars="200"/>'),
      lettersOf,
      ['a 45,40'],
    ],
    [
      'the squares of letters stand apart as the grid says',
      `<w:p><w:pPr>${ten}</w:pPr>${run('漢字', '<w:lang w:eastAsia="ja-JP"/>')}${run('a')}</w:p>`,
      lettersOf,
      ['漢 25,28', '字 37,28', 'a 51,28'],
      within('<w:docGrid w:type="linesAndChars" w:linePitch="400" w:charSpace="8192"/>'),
    ],
    [
      'letters that fill a square stand upright in vertical lines',
      table(p('a漢「')).replace('<w:tcPr/>', '<w:tcPr><w:textDirection w:val="tbRlV"/></w:tcPr>') + p(''),
      (document) => lettersOf(document).map((letter) => letter.replace(/ [-\d,]+/, '')),
      ['a turned', '漢', '「 turned'],
    ],
    [
      'a picture stands beside the middle of the letters',
      `<w:p><w:pPr><w:textAlignment w:val="center"/>${free}</w:pPr>${upright}${run('a')}</w:p>`,
      linesAt,
      ['43 40'],
    ],
    [
      'a code without a result is drawn',
      coded('EQ \\f(1,2)') + coded('MACROBUTTON NoMacro ab ') + coded('EQ \\o\\ac(W,i)'),
      lettersOf,
      ['1 25,38', '2 25,64', 'a 25,86', 'b 34,86', 'W 25,108', 'i 32,108'],
    ],
    [
      'a code that is not written to its end is drawn as far as it goes',
      coded('EQ \\a\\co999999999(1') + coded('EQ a\\b\\lc\\'),
      lettersOf,
      ['1 25,38', 'a 25,60'],
    ],
    [
      'fields number their paragraphs',
      ['AUTONUM', 'AUTONUM \\s )', 'AUTONUMLGL \\e'].map((code) => coded(code)).join(''),
      endsOf,
      ['37', '38', '35'],
    ],
    [
      'a list of a form shows what is chosen',
      `<w:p><w:pPr>${ten}</w:pPr>${fieldMark('begin').replace('/></w:r>', '><w:ffData><w:ddList><w:result w:val="1"/><w:listEntry w:val="no"/><w:listEntry w:val="yes"/></w:ddList></w:ffData></w:fldChar></w:r>')}<w:r><w:instrText>FORMDROPDOWN</w:instrText></w:r>${fieldMark('separate')}${fieldMark('end')}</w:p>`,
      endsOf,
      ['43'],
    ],
    [
      'a live number looks like the result that it replaces',
      `<w:p><w:pPr>${free}</w:pPr>${fieldMark('begin')}<w:r><w:instrText>PAGE</w:instrText></w:r>${fieldMark('separate')}${run('9', `${fonts('Times New Roman')}<w:u w:val="single"/>`)}${fieldMark('end')}</w:p>`,
      (document) => [...linesAt(document), ...linesOf(document)],
      ['39 23', '- 25,40,35 w1.1'],
    ],
    [
      'a hidden row takes no room',
      table(p('a')).replace(
        '</w:tbl>',
        `<w:tr><w:trPr><w:trHeight w:val="400"/><w:hidden/></w:trPr><w:tc><w:p><w:pPr>${ten}<w:rPr><w:vanish/></w:rPr></w:pPr>${run('b', '<w:vanish/>')}</w:p></w:tc></w:tr><w:tr><w:tc>${p('c')}</w:tc></w:tr></w:tbl>`,
      ) + p('d'),
      lettersOf,
      ['a 30,28', 'c 30,38', 'd 25,48'],
    ],
    [
      'a table stands where its rows say',
      table(p('a')).replaceAll('5000', '2000').replace('<w:tc>', '<w:trPr><w:jc w:val="right"/></w:trPr><w:tc>') +
        p(''),
      lettersOf,
      ['a 180,28'],
    ],
    [
      'words and brackets are parted where their paragraph lets them be',
      ['', '<w:wordWrap w:val="0"/>']
        .map((rule) => `<w:p><w:pPr>${rule}${ten}</w:pPr>${run('some incomprehensible', fonts('Courier New'))}</w:p>`)
        .join('') +
        ['', '<w:kinsoku w:val="0"/>']
          .map((rule) => `<w:p><w:pPr>${rule}${ten}</w:pPr>${run(`${'漢'.repeat(12)}）`, '<w:sz w:val="40"/>')}</w:p>`)
          .join(''),
      (document) =>
        (document.Content as Paragraph[]).map((paragraph) =>
          paragraph.Lines.map((_, line) => paragraph.GetTextOnLine(line).length).join(),
        ),
      ['5,16', '20,1', '11,2', '12,1'],
    ],
    [
      'a frame throws a shadow',
      p(
        'a',
        `<w:pBdr>${['top', 'left', 'bottom', 'right'].map((name) => border(name, 'single', 16).replace('/>', ' w:shadow="1"/>')).join('')}</w:pBdr>${ten}`,
      ),
      (document) => linesOf(document).filter((line) => line.startsWith('#')),
      ['# 277,22,2,12', '# 25,34,254,2'],
    ],
    [
      'indents stand inside and outside of an open book',
      ['', '<w:pageBreakBefore/>']
        .map((more) => p('a', `${more}${ten}<w:ind w:left="400" w:right="1000"/><w:mirrorIndents/>`))
        .join(''),
      (document) => [...lettersOf(document), ...draw(document, 1).letters],
      ['a 45,28', 'a 75,28'],
    ],
  ])('%s', (_name, body, look, expected, last = section()) => {
    expect(look(open(body, '', last, { styles }))).toEqual(expected);
  });
});

it('hidden text is seen with the signs that do not print, above dots', () => {
  const body = `<w:p><w:pPr>${ten}</w:pPr>${run('ab', '<w:vanish/>')}${run('c')}</w:p>`;
  expect(lettersOf(open(body))).toHaveLength(1);
  setEditor({ ShowParaMarks: true } as EditorApi);
  try {
    const document = open(body);
    expect(lettersOf(document)).toHaveLength(3);
    expect(linesOf(document)).toEqual([expect.stringContaining('dash')]);
  } finally {
    setEditor(null);
  }
});

it('marks of tracked paragraphs and rows show on the screen, and not on paper', () => {
  const by = 'w:id="1" w:author="A"';
  const added = `${ten}<w:rPr><w:ins ${by}/></w:rPr>`;
  const row = `<w:tr><w:trPr><w:ins ${by}/></w:trPr><w:tc><w:tcPr/>${p('', added)}</w:tc></w:tr>`;
  const document = open(`${p('', added)}<w:tbl><w:tblGrid><w:gridCol w:w="1000"/></w:tblGrid>${row}</w:tbl>${p('')}`);
  const marksOf = (type: RendererType): string[] => draw(document, 0, type).texts.map((text) => text[0]!);
  expect(marksOf(RendererType.Drawer)).toEqual(['¶', '¤']);
  expect(marksOf(RendererType.PDF)).toEqual([]);
});

it('who does not see where a section ends waits for no font of that sign', () => {
  const document = open(p('a', ten + section()) + p('b'));
  lettersOf(document);
  expect(document.SectionEndMark.size).toBe(0);
});

it('a picture stands in the place of a bullet', () => {
  const bullet =
    '<w:numPicBullet w:numPicBulletId="0"><w:pict><v:shape style="width:9pt;height:9pt"><v:imagedata r:id="rId1"/></v:shape></w:pict></w:numPicBullet>';
  const level =
    '<w:lvl w:ilvl="0"><w:numFmt w:val="bullet"/><w:lvlText w:val="x"/><w:lvlPicBulletId w:val="0"/><w:pPr><w:ind w:left="400" w:hanging="400"/></w:pPr></w:lvl>';
  const numbering = `${bullet}<w:abstractNum w:abstractNumId="0">${level}</w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>`;
  const relationships =
    '<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"><Relationship Id="rId1" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/image" Target="media/a.png"/></Relationships>';
  const listed = `<w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr>${ten}`;
  const document = open(
    p('a', listed),
    '',
    section(),
    { numbering },
    {
      'word/_rels/numbering.xml.rels': new TextEncoder().encode(relationships),
      'word/media/a.png': Uint8Array.of(0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a),
    },
  );
  expect(textsOf(document)).toEqual(['picture 25,18,10,10']);
});

it('a label that a tracked change has replaced is struck out before the new one', () => {
  const level = (format: string, text: string): string =>
    `<w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="${format}"/><w:suff w:val="nothing"/><w:lvlText w:val="${text}"/></w:lvl>`;
  const list = (id: number, one: string): string => `<w:abstractNum w:abstractNumId="${id}">${one}</w:abstractNum>`;
  const num = (id: number): string => `<w:num w:numId="${id}"><w:abstractNumId w:val="${id}"/></w:num>`;
  const numbering = list(1, level('decimal', '%1')) + list(2, level('upperLetter', '%1')) + num(1) + num(2);
  const inList = (id: number): string => `<w:numPr><w:ilvl w:val="0"/><w:numId w:val="${id}"/></w:numPr>`;
  const changed = (before: string): string =>
    `<w:pPrChange w:id="1" w:author="a" w:date="2020-01-01T00:00:00Z"><w:pPr>${before}</w:pPr></w:pPrChange>`;
  const body = [inList(1) + ten, ten + changed(inList(1)), inList(2) + ten + changed(inList(1)), inList(1) + ten];
  const document = open(body.map((pPr) => p('', pPr)).join(''), '', section(), { numbering });
  expect(textsOf(document)).toEqual(['1 25,28', '2 25,38', '3 25,48', 'A 30,48', '2 25,58']);
  expect(linesOf(document)).toEqual(['- 25,35,30 w0.6', '- 25,45,30 w0.6']);
});

it('the border between facing pages stands at the inner edge of each', () => {
  const bar = '<w:pBdr><w:bar w:val="single" w:sz="8" w:space="2" w:color="000000"/></w:pBdr>';
  const body = p('a', bar + ten) + p('b', `<w:pageBreakBefore/>${bar}${ten}`);
  const pagesOf = (settings: string): string[][] => {
    const document = open(body, '', section(), { settings });
    return [0, 1].map((page) => draw(document, page).lines);
  };
  expect(pagesOf('<w:mirrorMargins/>')).toEqual([['| 22,20,30 w1'], ['| 278,20,30 w1']]);
  expect(pagesOf('')).toEqual([[], []]);
});

it('a field counts on in the list that it names', () => {
  const level = (index: number, text: string): string =>
    `<w:lvl w:ilvl="${index}"><w:start w:val="1"/><w:numFmt w:val="${index ? 'upperLetter' : 'decimal'}"/><w:suff w:val="nothing"/><w:lvlText w:val="${text}"/></w:lvl>`;
  const numbering = `<w:abstractNum w:abstractNumId="1"><w:multiLevelType w:val="multilevel"/><w:name w:val="Own"/>${level(0, '%1')}${level(1, '%1%2')}</w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="1"/></w:num>`;
  const listed = p('', `<w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr>${ten}`);
  const fields = `${fieldMark('begin')}<w:r><w:instrText>LISTNUM own</w:instrText></w:r>${fieldMark('end')}`.repeat(2);
  const document = open(listed + listed.replace('</w:p>', `${fields}</w:p>`), '', section(), { numbering });
  expect(
    document
      .getListTexts()
      .flatMap((text) => countAutoNumbers(text, document.findNamedList.bind(document)).map(([, number]) => number)),
  ).toEqual(['2A', '2B']);
});

it('words are divided once the patterns of their language are there', async () => {
  const words = 'Donaudampfschifffahrtsgesellschaft Rechtsschutzversicherungsgesellschaften';
  const look = '<w:sz w:val="24"/><w:lang w:val="de-DE"/>';
  const free = `<w:p><w:pPr>${ten}</w:pPr>${run(words, look)}</w:p>`;
  const text = `<wps:txbx><w:txbxContent>${free}</w:txbxContent></wps:txbx><wps:bodyPr lIns="0" rIns="0"/>`;
  const box = `<w:p>${upright.replaceAll('254000', '3175000').replace('<wps:bodyPr/>', text)}</w:p>`;
  const kept = free.replace('<w:pPr>', '<w:pPr><w:suppressAutoHyphens/>');
  const document = open(free + kept + box, '', section(), { settings: '<w:autoHyphenation/>' });
  const linesOfText = (): string[] =>
    document
      .GetAllParagraphs({ All: true, Shapes: true })
      .filter((paragraph) => paragraph.GetText().startsWith(words))
      .map((paragraph) => paragraph.Lines.map((_, line) => paragraph.GetTextOnLine(line)).join('|'));
  const whole = words.replace(' ', ' |');
  expect(linesOfText()).toEqual([whole, whole, whole]);
  const widths = (): unknown => (document.Content as Paragraph[])[0]!.Lines.map(({ Ranges }) => Ranges[0]!.W);
  const before = widths();
  const divided = words.replace('schutz', 'schutz|');
  await vi.waitFor(() => expect(linesOfText()).toEqual([divided, whole, divided]));
  useHistory();
  onTestFinished(() => setHistory(null));
  document.setAutoHyphenation(false);
  document.RecalculateAllAtOnce(true);
  expect(linesOfText()).toEqual([whole, whole, whole]);
  // No hyphen stays behind within a word.
  expect(widths()).toEqual(before);
});

it('a word is divided at its soft hyphen where a hyphen has room', () => {
  const divided = (text: string): string => run(text).replace('<w:t', '<w:softHyphen/><w:t');
  const text = p('').replace('</w:p>', `${run('aaa bb')}${divided('bb')}${divided('cc')}</w:p>`);
  const linesAt = (width: number): string[] => {
    const document = open(text, '', section().replace('w:w="6000"', `w:w="${1000 + 20 * width}"`));
    const [paragraph] = document.Content as Paragraph[];
    return paragraph!.Lines.map(({ Ranges }, line) => `${paragraph!.GetTextOnLine(line)} ${points(Ranges[0]!.W)}`);
  };
  expect([38, 40, 60].map(linesAt)).toEqual([
    ['aaa bb\u00ad 29', 'bb\u00adcc 19'],
    ['aaa bb\u00adbb\u00ad 39', 'cc 9'],
    ['aaa bb\u00adbb\u00adcc 45'],
  ]);
});

it('text flows around a frame that hangs in a header', () => {
  const frame =
    '<w:framePr w:w="2000" w:h="400" w:hRule="exact" w:vAnchor="page" w:hAnchor="margin" w:x="0" w:y="500"/>';
  const header1 = p('h', ten) + p('f', frame + ten);
  const last = section('<w:headerReference w:type="default" r:id="header1"/>');
  const document = open(p('a').repeat(4), '', last, { header1 });
  const starts = (document.Content as Paragraph[]).map(({ Lines }) => Lines[0]!.Ranges.at(-1)!.XVisible);
  expect(starts.map(points)).toEqual([125, 125, 125, 25]);
});

it('a frame is as wide as the number of its page, whatever its file showed last', () => {
  const frame = '<w:framePr w:wrap="around" w:vAnchor="text" w:hAnchor="margin" w:xAlign="right" w:y="1"/>';
  const number = `<w:p><w:pPr>${frame}${ten}</w:pPr><w:fldSimple w:instr="PAGE">${run('1')}</w:fldSimple></w:p>`;
  const last = section('<w:footerReference w:type="default" r:id="footer1"/><w:pgNumType w:start="100"/>');
  const document = open(p('a'), '', last, { footer1: number + p('') });
  const { CalculatedFrame } = document.HdrFtr.GetHdrFtr(0, false)!.Content.GetFirstParagraph()!;
  expect([CalculatedFrame!.H, CalculatedFrame!.W].map(points)).toEqual([10, 15]);
});

it('text that was as wide as its cell has its own width in the cell that this is merged with', () => {
  const cells = `<w:tc><w:tcPr/>${p('ab')}</w:tc><w:tc><w:tcPr><w:tcFitText/></w:tcPr>${p('ab')}</w:tc>`;
  const document = open(table('').replace('<w:tc><w:tcPr/></w:tc>', cells) + p(''));
  const [made] = document.Content as CTable[];
  made!.selectCells({ Row: 0, Cell: 0 }, { Row: 0, Cell: 1 });
  made!.MergeTableCells();
  document.RecalculateAllAtOnce(true);
  const [first, second] = made!.Content[0]!.Content[0]!.Content.Content as Paragraph[];
  expect(second!.Lines[0]!.Ranges[0]!.W).toBe(first!.Lines[0]!.Ranges[0]!.W);
});
