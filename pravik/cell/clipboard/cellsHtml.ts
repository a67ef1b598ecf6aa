import { c_oKweVAlign, EUnderline, c_oKweBorderStyles as lines } from '../../common/base/codes/cellFormatting.ts';
import { align_Center, align_Justify, align_Left, align_Right } from '../../common/base/codes/textFormatting.ts';
import { escapeHtml } from '../../common/clipboard/CopyElement.ts';
import { CellValueType } from '../../common/numbers/constants.ts';
import type { Border, BorderProp } from '../styles/Border.ts';
import type { CellXfs } from '../styles/CellXfs.ts';
import type { Color } from '../styles/colors.ts';
import { colWidthToPixels } from '../workbook/columnWidths.ts';
import type { CopiedBlock } from './CopiedBlock.ts';

// Copied cells for other programs, which take a table.

const hex = ({ rgb }: Color): string => `#${rgb.toString(16).padStart(6, '0')}`;

const lineNames: Readonly<Record<number, string | undefined>> = {
  [lines.Dotted]: 'dotted',
  [lines.Hair]: 'dotted',
  [lines.Dashed]: 'dashed',
  [lines.MediumDashed]: 'dashed',
  [lines.Double]: 'double',
};
const alignNames: Readonly<Record<number, string | undefined>> = {
  [align_Left]: 'left',
  [align_Right]: 'right',
  [align_Center]: 'center',
  [align_Justify]: 'justify',
};
const verticalNames: Readonly<Record<number, string | undefined>> = {
  [c_oKweVAlign.Top]: 'top',
  [c_oKweVAlign.Center]: 'middle',
  [c_oKweVAlign.Bottom]: 'bottom',
};
const sides = { l: 'left', t: 'top', r: 'right', b: 'bottom' } as const satisfies Partial<Record<keyof Border, string>>;

const lineOf = ({ s, w, c }: BorderProp): string => `${w}px ${lineNames[s] ?? 'solid'} ${c ? hex(c) : '#000000'}`;

function styleOf({ font, fill, border, num, align }: CellXfs): string {
  const rules: string[] = [];
  const add = (name: string, value: string | number | null | undefined | false): void => {
    if (value) rules.push(`${name}:${value}`);
  };
  add('font-family', font?.fn && `'${font.fn.replaceAll("'", '')}'`);
  add('font-size', font?.fs && `${font.fs}pt`);
  add('font-weight', font?.b && 'bold');
  add('font-style', font?.i && 'italic');
  const isUnderlined = font?.u != null && font.u !== EUnderline.underlineNone;
  add('text-decoration', [isUnderlined && 'underline', font?.s && 'line-through'].filter(Boolean).join(' '));
  add('color', font?.c && hex(font.c));
  const background = fill?.bg();
  add('background', background && hex(background));
  for (const [side, name] of Object.entries(sides)) {
    const line = border?.[side as keyof typeof sides];
    if (line && !line.isEmpty()) add(`border-${name}`, lineOf(line));
  }
  add('text-align', align && alignNames[align.hor ?? -1]);
  add('vertical-align', align && verticalNames[align.ver ?? -1]);
  add('white-space', align?.wrap ? 'pre-wrap' : 'nowrap');
  const format = num?.getFormat();
  add('mso-number-format', format && format !== 'General' && `"${format.replace(/["\\]/g, '\\$&')}"`);
  return rules.join(';');
}

const asField = (text: string): string => (/["\t\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text);

/** The text of the cells with tabs between them, and a table with their look, whose first element has a class. */
export function writeCells({ sheet, range }: CopiedBlock, className: string): { text: string; html: string } {
  const { r1, c1, r2, c2 } = range;
  const texts: string[][] = Array.from({ length: r2 - r1 + 1 }, () => new Array<string>(c2 - c1 + 1).fill(''));
  const cells = texts.map((row) => row.map(() => '<td></td>'));
  const spans = new Map<string, string>();
  for (const { bbox } of sheet.mergeManager.get(range).inner) {
    spans.set(`${bbox.r1}:${bbox.c1}`, ` colspan="${bbox.getWidth()}" rowspan="${bbox.getHeight()}"`);
    for (let row = bbox.r1; row <= bbox.r2; row++)
      for (let col = bbox.c1; col <= bbox.c2; col++)
        if (row !== bbox.r1 || col !== bbox.c1) cells[row - r1]![col - c1] = '';
  }
  const styles = new Map<CellXfs, string>();
  sheet.getRange3(r1, c1, r2, c2)._foreachNoEmpty((cell, row, col) => {
    const text = cell.getValue();
    texts[row - r1]![col - c1] = asField(text);
    if (cells[row - r1]![col - c1] === '') return;
    const { xfs, number, type } = cell;
    const style = xfs && (styles.get(xfs) ?? styleOf(xfs));
    if (xfs && style !== null) styles.set(xfs, style);
    const value = number !== null && type === CellValueType.Number ? ` x:num="${number}"` : '';
    const link = sheet.hyperlinkManager.getByCell(row, col)?.data.Hyperlink;
    const content = escapeHtml(text).replace(/\r?\n/g, '<br>');
    const shown = link && /^(?:https?|mailto):/i.test(link) ? `<a href="${escapeHtml(link)}">${content}</a>` : content;
    const look = style ? ` style="${escapeHtml(style)}"` : '';
    cells[row - r1]![col - c1] = `<td${spans.get(`${row}:${col}`) ?? ''}${value}${look}>${shown}</td>`;
  });
  const widths = Array.from({ length: c2 - c1 + 1 }, (_, at) => {
    const width = sheet.getColWidth(c1 + at);
    return width === null ? '<col>' : `<col width="${colWidthToPixels(width, sheet.workbook.maxDigitWidth)}">`;
  });
  const rows = cells.map((row) => `<tr>${row.join('')}</tr>`).join('');
  return {
    text: texts.map((row) => row.join('\t')).join('\n'),
    html: `<table class="${className}" style="border-collapse:collapse"><colgroup>${widths.join('')}</colgroup>${rows}</table>`,
  };
}
