/*
 * Reads the rows and cells of LaTeX matrices and arrays from the parser's tokens into one matrix
 * node. One entry method takes an environment or "\array{", the other a command with a group
 * behind it; both read the rows inside inGroup through GetContentOfMatrixOrArray, which asks
 * GetElementOfMatrix for one row at a time. The lookahead steers both loops: "&" asks for another
 * cell, a row separator for another row.
 */
import { methodsOf } from '../../../common/base/methods.ts';
import type { CLaTeXParser } from './CLaTeXParser.ts';
import { environmentOf, matrixBrackets } from './latexTokens.ts';
import { alignments, MathLiterals } from './literals/MathLiterals.ts';
import { type Content, evenRows, isEmptyPlace, type MatrixNode, type MatrixRow, Struc, type Style } from './tree.ts';

/**
 * The arrayMatrix class holds the same two words, and separators are eaten by its id, so the two
 * lists must agree.
 */
const rowSeparators = ['\\\\', '\\cr'];
const cellEnds = [...rowSeparators, '&'];

/** Matrices and arrays. */
export const latexMatrices = methodsOf<CLaTeXParser>()({
  /** An environment, or "\array{…}". */
  GetMatrixLiteral(): Content {
    const token = this.oLookahead;
    const name = environmentOf(token);
    const isArray = token.data === '\\array{' || (name !== undefined && alignments.includes(name));
    const type = isArray ? Struc.array : Struc.matrix;
    const node = this.inGroup([], () => {
      if (name === 'array') this.IsAlignBlockForArray();
      return this.GetContentOfMatrixOrArray(type, token.style);
    });
    // An equation in an environment of its own is no matrix.
    const first = node.value[0];
    // "equation*" counts too. With a second row or cell the matrix node stays.
    const isOneEquation =
      name?.startsWith('equation') && node.value.length === 1 && Array.isArray(first) && first.length === 1;
    if (isOneEquation) return [first[0]!].flat();
    if (type === Struc.matrix) node.strMatrixType = matrixBrackets[name ?? ''] ?? '';
    return node;
  },

  /** A command or sign with the rows in a group behind it. */
  GetMatrixOfGroup(): Content {
    const sign = this.EatToken(MathLiterals.matrix.id);
    const isArray = sign.data === '\\eqarray' || sign.data === '█';
    this.SkipFreeSpace();
    while (this.oLookahead.data === '[' && this.isGroup()) {
      this.inGroup([], () => undefined);
      this.SkipFreeSpace();
    }
    const isGroup = this.isGroup() && '{('.includes(this.oLookahead.data!);
    // Without a "{" or "(" group behind it the sign is text, shown as its symbol if its word has
    // one.
    if (!isGroup) return this.textNode(MathLiterals.matrix.symbolOf(sign.data!) ?? sign.data!, sign.style);
    const type = isArray ? Struc.array : Struc.matrix;
    const node = this.inGroup([], () => this.GetContentOfMatrixOrArray(type, sign.style));
    if (!isArray) node.strMatrixType = matrixBrackets[sign.data!.replace('\\', '')] ?? '';
    return node;
  },

  /** How the columns of an array are aligned: letters in braces, which go into no node. */
  IsAlignBlockForArray(): string | false {
    this.SkipFreeSpace();
    if (this.oLookahead.data !== '{' || !this.isGroup()) return false;
    const close = this.partners[this.at]!;
    let text = '';
    for (let i = this.at + 1; i < close; i++) text += this.tokens[i]!.data;
    // "{l|c}" is taken, but "{2}" leaves the position at the brace, so it is read as part of the
    // first cell.
    if (!/^\s*[lcr|][lcr|\s]*$/u.test(text)) return false;
    this.at = close + 1;
    return text.trim();
  },

  /** A row separator at the very end begins no row. */
  GetContentOfMatrixOrArray(type: MatrixNode['type'], head: Style): MatrixNode {
    const style: MatrixNode['style'] = { head, cols: {}, rows: {} };
    const rows: MatrixRow[] = [];
    do {
      const cellStyles: Record<number, Style> = {};
      style.rows[rows.length] = cellStyles;
      const cells = this.GetElementOfMatrix(cellStyles);
      const isBlank = cells.length === 1 && isEmptyPlace(cells[0]);
      const isSeparated = rowSeparators.includes(this.oLookahead.data ?? '');
      // An empty row counts if it is the first or a separator ends it: "a\\ \\b" gives three rows,
      // the middle one {}.
      if (isSeparated || !isBlank || !rows.length) rows.push(isBlank ? {} : cells);
      if (!isSeparated) break;
      // Keyed by the row that the separator ends: "a\\b" fills cols[0] alone.
      style.cols[rows.length - 1] = this.EatToken(MathLiterals.arrayMatrix.id).style;
      this.SkipFreeSpace();
    } while (this.oLookahead.data !== undefined);
    // A lone "\\" stands between two empty rows, but the loop stops after the first because
    // nothing follows.
    const isOnlySeparator = rows.length === 1 && isEmptyPlace(rows[0] as Content) && 0 in style.cols;
    if (isOnlySeparator) rows.push({});
    return { type, value: evenRows(rows), style };
  },

  /** A row has one cell more than separators. */
  GetElementOfMatrix(cellStyles: Record<number, Style>): Content[] {
    const cells = [this.GetExpressionLiteral(cellEnds)];
    while (this.oLookahead.data === '&') {
      // Keyed by the cell before the "&": "a&b&c" gives three cells and the styles 0 and 1,
      // written into the record that style.rows already holds.
      cellStyles[cells.length - 1] = this.EatToken('&').style;
      cells.push(this.GetExpressionLiteral(cellEnds));
    }
    return cells;
  },
});
