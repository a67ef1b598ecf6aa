/*
 * Turns LaTeX into a tree of nodes by recursive descent over a list of tokens. The text is cut
 * into tokens and its groups are paired first; then one loop reads element after element, and each
 * element passes through a second loop that wraps it in the scripts, primes, marks and limits
 * behind it. All methods share the cursor, the break signs of the current place and the font in
 * force, so a method that returns without eating its token leaves it to its caller. The methods
 * for commands and matrices come from two groups that are added to the class at the end of the
 * module.
 */
import { LIMIT_LOW, LIMIT_UP } from '../../../common/base/codes/equations.ts';
import { addMethods, type MethodsIn } from '../../../common/base/methods.ts';
import { EquationParser } from './EquationParser.ts';
import { latexCommands } from './latexCommands.ts';
import { latexMatrices } from './latexMatrices.ts';
import { environmentOf, matchGroups, matrixCommands, readLaTeXTokens } from './latexTokens.ts';
import { MathLiterals } from './literals/MathLiterals.ts';
import { getMathFontChars } from './literals/mathFonts.ts';
import { sizeCommands } from './literals/words.ts';
import type { TokenClass } from './Tokenizer.ts';
import type { MathTextAndStyles } from './text/MathTextAndStyles.ts';
import {
  append,
  type Content,
  type EquationTree,
  GetContentOfLiteral,
  given,
  isEmptyPlace,
  isNode,
  type MathNode,
  type ScriptNode,
  Struc,
  type Style,
  type TextNode,
} from './tree.ts';

const literals = MathLiterals;

/**
 * Neighbouring tokens of one of these classes are read together as one text node.
 */
const runClasses = new Set<TokenClass | undefined>([
  literals.char.id,
  literals.alphanumeric.id,
  literals.operand.id,
  literals.number.id,
  literals.other.id,
]);

/** Commands that stand between what is above and what is below them in their group. */
const infixCommands: Readonly<Record<string, string>> = { '\\over': '/', '\\atop': '¦', '\\choose': '⒞' };

/**
 * Such a command is eaten and leaves nothing in the tree. "\\limits" gets this far only where no
 * script sign follows it directly; otherwise GetSubSupLiteral has taken it.
 */
const withoutMeaning = new Set(['\\displaystyle', '\\textstyle', '\\limits', '\\nolimits', ...sizeCommands]);

/**
 * One list serves both the types and addMethods, so that what the interface promises is also there
 * at run time.
 */
const groups = [latexCommands, latexMatrices] as const;

/**
 * Merges with the class of the same name, which lets its code call the added methods. It creates
 * nothing at run time.
 */
export interface CLaTeXParser extends MethodsIn<typeof groups> {}

/** Reads equations in LaTeX. Words and signs that it doesn't know are text. */
export class CLaTeXParser extends EquationParser {
  /** The index of the font in force; −1 for none. */
  intMathFontType = -1;
  /** Upright letters are in force. */
  isMathRm = false;

  Parse(text: string | MathTextAndStyles): EquationTree {
    this.tokens = readLaTeXTokens(text);
    this.partners = matchGroups(this.tokens);
    this.at = 0;
    this.end = this.tokens.length;
    return { type: 'LaTeXEquation', body: this.GetASTTree2() };
  }

  /** The elements up to the end of the group or to one of the signs that end the place. */
  GetASTTree2(breakSymbols: readonly string[] = []): Content[] {
    // The new break signs replace those outside instead of joining them. Both ways out of this
    // method have to put the old ones back.
    const outer = this.strBreakSymbol;
    this.strBreakSymbol = breakSymbols;
    const list: Content[] = [];
    while (this.oLookahead.data !== undefined && !this.isBreak(this.oLookahead)) {
      // What was read so far becomes the upper part and the rest of the place the lower one, so a
      // single node is left: "a+b \\over c" has a+b above c. In "a \\over b \\over c" the lower
      // part meets the second command itself, which gives a over (b over c).
      if (this.oLookahead.data in infixCommands) {
        const infix = this.GetOverLikeLiteral(list);
        this.strBreakSymbol = outer;
        return [infix];
      }
      // Braces that only group give an array, which goes to append and not into the list as one
      // item. Plain spaces and commands without meaning give undefined and add nothing.
      const element = this.GetWrapperElementLiteral();
      if (Array.isArray(element)) append(list, element);
      else if (element !== undefined) list.push(element);
    }
    this.strBreakSymbol = outer;
    return list;
  }

  GetExpressionLiteral(breakSymbols?: readonly string[]): Content {
    return GetContentOfLiteral(this.GetASTTree2(breakSymbols));
  }

  /** "a \over b" takes all of its group. */
  private GetOverLikeLiteral(above: Content[]): MathNode {
    const { data, style } = this.EatToken(this.oLookahead.class);
    // The lower part ends at the same break signs as the place around it, so they are handed on;
    // without them the default would be an empty list.
    const down = this.nested(() => this.GetExpressionLiteral(this.strBreakSymbol));
    return this.fractionOf(infixCommands[data!]!, GetContentOfLiteral(above), down, style);
  }

  SkipFreeSpace(): void {
    // Only tokens of a single white character are passed over; a space written as a command is
    // shown and therefore stays. At the end of the text the data is undefined, which reads as ''
    // and stops the loop.
    while (this.oLookahead.data === ' ' || /^\s$/u.test(this.oLookahead.data ?? '')) this.at++;
  }

  /** An element with its scripts and what stands below or above it. Spaces are none. */
  GetWrapperElementLiteral(): Content | undefined {
    const element = this.GetElementLiteral();
    return element === undefined ? undefined : this.GetSubSupLiteral(element);
  }

  GetElementLiteral(): Content | undefined {
    return this.nested(() => this.readElement());
  }

  private readElement(): Content | undefined {
    const { class: kind, data, style } = this.oLookahead;
    if (runClasses.has(kind)) return this.ReadTokensWhileEnd(kind);
    if (withoutMeaning.has(data!)) {
      this.EatToken(kind);
      return undefined;
    }
    switch (kind) {
      case literals.space.id:
        return this.GetSpaceLiteral();
      case literals.subSup.id:
        // A script without a base, as in "^2", gets an empty place and its sign is not eaten:
        // GetSubSupLiteral reads it next. A sign with nothing to take is eaten as text, so the
        // loop moves on.
        return this.isScript() ? {} : this.GetCharLiteral();
      case literals.lBrackets.id:
      case literals.lrBrackets.id:
        return this.isGroup() ? this.GetExpBracket() : this.GetCharLiteral();
      case literals.divide.id:
        // By the second test "\\ldiv" starts a fraction only if the brace is the very next token;
        // even a space between them makes it a plain sign.
        return literals.divide.LaTeX[data!] === 1 || (data === '\\ldiv' && this.peek(1).data === '{')
          ? this.GetFractionLiteral()
          : this.GetCharLiteral();
      case literals.radical.id:
        return this.GetSqrtLiteral();
      case literals.nary.id:
        return this.GetNaryLiteral();
      case literals.func.id:
        return this.GetFuncLiteral();
      case literals.accent.id:
        // The accent class holds commands, for which symbolOf finds a sign, and marks that stand
        // behind their base. A mark that gets here has no base and is shown as itself.
        return literals.accent.symbolOf(data!) ? this.GetAccentLiteral() : this.GetCharLiteral();
      case literals.hbrack.id:
        return this.GetHBracketLiteral();
      case literals.horizontal.id:
        return this.GetHorizontalArrowLiteral();
      case literals.font.id:
        return this.GetMathFontLiteral();
      case literals.box.id:
        return this.GetEnclosedLiteral(Struc.box);
      case literals.rect.id:
        return this.GetEnclosedLiteral(Struc.rect);
      case literals.phantom.id:
        this.EatToken(kind);
        return { type: Struc.phantom, sign: data!, value: this.GetArgument(), style };
      case literals.specialBrac.id:
      case literals.rBrackets.id:
        return this.GetCharLiteral();
    }
    if (data === '{') return this.isGroup() ? this.GetGroupLiteral() : this.GetCharLiteral();
    const isMatrix = this.isGroup() && (data === '\\array{' || environmentOf(this.oLookahead) !== undefined);
    if (isMatrix) return this.GetMatrixLiteral();
    if (matrixCommands.has(data)) return this.GetMatrixOfGroup();
    if (data === '\\bmod') return this.textNode(' mod ', this.EatToken(kind).style);
    if (data === "'" || data === "''") return this.textNode(data === "'" ? '′' : '″', this.EatToken(kind).style);
    // The token is eaten only after GetCommandLiteral has declined, so that method must leave the
    // cursor alone when it returns undefined.
    return this.GetCommandLiteral() ?? this.textNode(this.EatToken(kind).data!, style);
  }

  /** A token as the text that it shows. */
  override GetCharLiteral(): TextNode {
    const { class: kind, data, style } = this.EatToken(this.oLookahead.class);
    return this.textNode(this.symbolOfToken(kind, data!), style);
  }

  /** Brackets and other words whose tokens keep the word. */
  symbolOfToken(kind: TokenClass | undefined, data: string): string {
    if (data.startsWith('\\') && data.length === 2 && '{}'.includes(data[1]!)) return data[1]!;
    for (const literal of [literals.lBrackets, literals.rBrackets, literals.horizontal, literals.space]) {
      if (literal.id === kind) return literal.symbolOf(data) ?? data;
    }
    return data;
  }

  /** Braces only group. Scripts in them that have no base come before what follows: "{_1^2}x". */
  private GetGroupLiteral(): Content {
    const content = this.inGroup([], () => this.GetExpressionLiteral());
    // A single node is wrapped in an array too, so the caller treats any braces alike. In
    // "{_1^2}x" the group holds scripts on an empty place, and x is then read as their base.
    if (!isNode(content) || content.type !== Struc.sub_sub || !isEmptyPlace(content.value)) {
      return Array.isArray(content) ? content : [content];
    }
    return this.GetPreScriptLiteral(content);
  }

  private isBaseAhead(): boolean {
    // The spaces are skipped even if the answer is no.
    this.SkipFreeSpace();
    return this.isArgument() && (runClasses.has(this.oLookahead.class) || this.isGroup());
  }

  private GetPreScriptLiteral({ up, down, style }: ScriptNode): MathNode {
    this.SkipFreeSpace();
    // Only one element is taken, without its scripts: in "_1^2 x^3" the base is x, and the 3 is
    // then put on the whole node.
    const value = this.isArgument() ? this.nested(() => this.GetOneElement()) : undefined;
    return { type: Struc.pre_script, ...given({ up, down, value, style }) };
  }

  /** Whether something stands here that a command or a script can take. */
  isArgument(): boolean {
    const { class: kind, data } = this.oLookahead;
    if (data === undefined || this.isBreak(this.oLookahead) || data in infixCommands) return false;
    // These tokens belong to what surrounds the place. A command in front of them gets an empty
    // place instead of eating the end of its group.
    return kind !== literals.subSup.id && kind !== literals.rBrackets.id && data !== '}' && data !== '&';
  }

  /** One element without what follows it: a group, a command with its arguments or one symbol. */
  GetOneElement(): Content {
    // One token of a run is enough: in "x^ab" only a is raised, and b follows on the line.
    if (runClasses.has(this.oLookahead.class)) return this.ReadTokensWhileEnd(this.oLookahead.class, true);
    const element = this.GetElementLiteral();
    return element === undefined ? {} : Array.isArray(element) ? GetContentOfLiteral(element) : element;
  }

  /** The argument of a command; an empty place where nothing is left to take. */
  GetArgument(): Content {
    this.SkipFreeSpace();
    if (!this.isArgument()) return {};
    if (this.oLookahead.data !== '{' || !this.isGroup()) return this.nested(() => this.GetOneElement());
    // Break signs from outside are not passed on, so within braces they don't end the argument.
    return this.nested(() => this.inGroup([], () => this.GetExpressionLiteral()));
  }

  /**
   * A run of letters, digits or signs in the font that is in force. What follows a number belongs to all of it, but only
   * to the last letter: that one begins a run of its own.
   */
  ReadTokensWhileEnd(kind: TokenClass | undefined, isOneSymbol = false): TextNode {
    const values: string[] = [];
    const style: Style[] = [];
    let type: TextNode['type'] = Struc.char;
    while (this.oLookahead.class === kind && !this.isBreak(this.oLookahead)) {
      const token = this.oLookahead;
      if (values.length && (isOneSymbol || !style.at(-1)!.IsStyleEqual(token.style))) break;
      const isLastApart = values.length > 0 && kind !== literals.number.id;
      const next = this.peek(1 + this.spacesBeforeScript(1));
      // In "abc^2" the run stops before c, as the token behind it is a script sign. The next call
      // starts with c, takes it because nothing was read yet, and the 2 lands on c alone. In
      // "12^2" the number stays whole.
      if (isLastApart && this.isCarrying(next.data, next.class)) break;
      this.EatToken(kind);
      // With the index −1 no variant is found and the character stays as typed. One variant is
      // enough to change the type of the whole node.
      const variant = getMathFontChars()[token.data!]?.[this.intMathFontType];
      if (variant) type = Struc.other;
      else if (this.isMathRm) token.style.metaData.setIsMathRm(true);
      values.push(variant ?? token.data!);
      style.push(token.style);
    }
    return this.textNode(values.join(''), style.length === 1 ? style[0] : style, type);
  }

  private isCarrying(data: string | undefined, kind: TokenClass | undefined): boolean {
    // An accent command begins an element of its own; only a mark belongs to the letter before it.
    if (kind === literals.accent.id) return !literals.accent.symbolOf(data!);
    return kind === literals.subSup.id || ["'", "''", '┬', '┴'].includes(kind as string);
  }

  private GetSpaceLiteral(): TextNode | undefined {
    const { data, style } = this.EatToken(literals.space.id);
    return data!.startsWith('\\') ? this.textNode(literals.space.symbolOf(data!)!, style) : undefined;
  }

  /** How many spaces stand there between a base and its scripts: "\\pi ^2". */
  private spacesBeforeScript(distance = 0): number {
    let i = distance;
    while (this.peek(i).data === ' ') i++;
    // Spaces count only if a script really follows: "x ^2" gives 1, but "x y" gives 0, and the
    // space is left to be read as an element.
    const isScript = i > distance && (this.isScript(i) || (this.peek(i).data === '\\limits' && this.isScript(i + 1)));
    return isScript ? i - distance : 0;
  }

  /** Whether a script sign stands here, or further on, with something behind it. */
  isScript(distance = 0): boolean {
    if (this.peek(distance).class !== literals.subSup.id) return false;
    let i = distance + 1;
    while (this.peek(i).data === ' ') i++;
    const next = this.peek(i);
    // In "x^^2" the first sign fails this test and becomes text, and the second one puts the 2 on
    // that text.
    return next.data !== undefined && next.class !== literals.subSup.id && next.data !== '}' && next.data !== '&';
  }

  /** Reads scripts, primes, marks and limits onto an element. */
  GetSubSupLiteral(element: Content): Content {
    const list = Array.isArray(element) ? element : undefined;
    let base = list ? GetContentOfLiteral(list) : element;
    const first = base;
    // Each pass wraps what the last one made. In "x^2^3" the first pass gives x^2, and the second
    // puts 3 on all of that.
    for (;;) {
      this.at += this.spacesBeforeScript();
      const { data, class: kind } = this.oLookahead;
      const isPrime = kind === "'" || kind === "''";
      if (data === '\\limits' && this.isScript(1)) {
        this.EatToken(kind);
        base = this.GetLimits(base);
      } else if (isPrime || this.isScript()) {
        const scripts = this.GetScripts(base);
        base = isEmptyPlace(base) && this.isBaseAhead() ? this.GetPreScriptLiteral(scripts) : scripts;
      } else if (this.isCarrying(data, kind) && kind === literals.accent.id) {
        const token = this.EatToken(kind);
        token.value = token.data!;
        base = { type: Struc.accent, base, value: token, style: token.style };
      } else if (this.isBelowAbove()) {
        base = this.GetBelowAboveLiteral(base);
      } else {
        // If nothing was added, the element goes back as it came, so that an array from braces can
        // still be joined to the list around it.
        return base === first ? element : base;
      }
    }
  }

  /** Scripts behind "\\limits" stand below and above their base. */
  private GetLimits(value: Content): Content {
    // Only the scripts are used here, not the node around them. With both present, the lower limit
    // is wrapped first and the upper one encloses it.
    const { up, down, style } = this.GetScripts(value);
    let base = value;
    if (down !== undefined) base = { type: Struc.limit, base, value: down, isBelow: LIMIT_LOW, ...given({ style }) };
    if (up !== undefined) base = { type: Struc.limit, base, value: up, isBelow: LIMIT_UP, ...given({ style }) };
    return base;
  }

  GetScripts(value: Content): ScriptNode {
    const { style } = this.oLookahead;
    const up: Content[] = [];
    let down: Content | undefined;
    for (;;) {
      this.at += this.spacesBeforeScript();
      const { data, class: kind } = this.oLookahead;
      // Primes may stand before or behind a raised text: "x'^2" and "x^2'" each give one
      // superscript. Behind another kind of node, such as a raised fraction, the prime is left to
      // the next pass of GetSubSupLiteral.
      if ((kind === "'" || kind === "''") && !up.some((part) => !isNode(part) || part.type !== Struc.char)) {
        this.EatToken(kind);
        up.push(this.textNode(data === "'" ? '′' : '″', style));
      } else if (data === '^' && this.isScript() && up.every((part) => isNode(part) && /^[′″]$/u.test(textOf(part)))) {
        this.EatToken(kind);
        up.push(this.GetArgument());
      } else if (data === '_' && this.isScript() && down === undefined) {
        this.EatToken(kind);
        down = this.GetArgument();
      } else {
        break;
      }
    }
    return {
      type: Struc.sub_sub,
      value,
      ...given({ up: up.length ? GetContentOfLiteral(up) : undefined, down }),
      style,
    };
  }
}

/**
 * Other nodes give '', which never passes for a prime.
 */
const textOf = (node: MathNode): string => (node.type === Struc.char ? node.value : '');

// This has to run after the class exists and before anything is parsed, since the class body calls
// methods of both groups.
addMethods(CLaTeXParser, groups);
