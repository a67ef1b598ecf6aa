/*
 * Reads what follows a base that is already parsed and wraps the base in a node for it. GetScripts
 * loops, readCarried picks the reader by the next token, and each result becomes the base of the
 * next round, so later signs end up outside earlier ones. The methods share the parser's lookahead
 * and its flags: isApart stops the loops and must be cleared before another operand is read, while
 * scriptSign and isNameScript are saved and restored around nested reads.
 */
import { LIMIT_LOW, LIMIT_UP } from '../../../common/base/codes/equations.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { CUnicodeParser } from './CUnicodeParser.ts';
import { MathLiterals } from './literals/MathLiterals.ts';
import type { Token } from './Tokenizer.ts';
import {
  type Content,
  GetContentOfLiteral,
  given,
  isEmptyPlace,
  isNode,
  type MathNode,
  type ScriptNode,
  Struc,
} from './tree.ts';

const { subSup, accent, operator, horizontal, hbrack, invisible, space, rBrackets, divide } = MathLiterals;

/**
 * These three strings run in parallel: the sign at one index of a script string shows the plain
 * sign at the same index, as "³" and "3" at index 3. A new sign needs the same place in all three.
 */
const plainSigns = '0123456789+-=()n';
const raisedSigns = '⁰¹²³⁴⁵⁶⁷⁸⁹⁺⁻⁼⁽⁾ⁿ';
const loweredSigns = '₀₁₂₃₄₅₆₇₈₉₊₋₌₍₎ₙ';

const pairs = (signs: string): [string, string][] => [...signs].map((sign, i) => [sign, plainSigns[i]!]);

/** Signs that are scripts by themselves, with what they show. */
export const UnicodeSpecialScript: ReadonlyMap<string, string> = new Map([
  ...pairs(raisedSigns),
  ...pairs(loweredSigns),
]);

/** Signs that never stand in a script of their own accord. */
const notInScripts = new Set([space.id, rBrackets.id, divide.id, subSup.id, '&', '@', '┬', '┴']);

/** What stands behind its base: scripts, primes, accents, limits and the sign of a function. */
export const unicodeScripts = methodsOf<CUnicodeParser>()({
  isSpecialScript(token: Token): boolean {
    return token.data !== undefined && !token.isText && UnicodeSpecialScript.has(token.data);
  },

  /** Whether the script sign at hand belongs to the base at hand, and something stands behind it. */
  isScriptSign(): boolean {
    // While scriptSign is set, only that same sign is accepted. In "x_1^2" it is "_" while the 1
    // is read, so "^" is refused there and goes to x.
    if (!this.is(subSup) || (this.scriptSign !== undefined && this.scriptSign !== this.oLookahead.data)) return false;
    const next = this.peek(1);
    // A sign with nothing usable behind it, as in "x^)", is refused before it is eaten, so it
    // stays for the caller. The set mixes numeric ids with signs because a class can be either.
    return next.data !== undefined && !notInScripts.has(next.class as number) && !this.isBreak(next);
  },

  /** Reads what a base carries. The name of a function keeps the space before its argument. */
  GetScripts(entity: Content, isName = false): Content {
    let result = entity;
    let isEnding = false;
    // Reading a script can lead back into this method, so the outer value is kept and restored
    // after the loop.
    const { isNameScript } = this;
    this.isNameScript = isName;
    while (!this.isApart) {
      const next = this.readCarried(result, isName);
      if (!next) break;
      isEnding = next.type !== Struc.accent;
      result = next;
    }
    this.isNameScript = isNameScript;
    // The space is left unread when nothing was carried, when an accent came last or when the base
    // is a name.
    if (!isEnding || isName) return result;
    this.EatOneSpace();
    return this.isApart && this.IsOperandLiteral() ? this.asPreScript(result) : result;
  },

  /** Both scripts without a base belong to what follows them behind a space. */
  asPreScript(scripts: Content): Content {
    if (!isNode(scripts) || scripts.type !== Struc.sub_sub || !isEmptyPlace(scripts.value)) return scripts;
    const { up, down, style } = scripts;
    // One script alone stays a script on an empty place; only the pair moves to the operand that
    // follows.
    if (up === undefined || down === undefined) return scripts;
    // While this flag is set the loop in GetScripts ends at once, so the operand read next could
    // not take scripts of its own.
    this.isApart = false;
    const value = this.GetFactorLiteral()!;
    this.EatOneSpace();
    return { type: Struc.pre_script, up, down, value, ...given({ style }) };
  },

  readCarried(base: Content, isName: boolean): MathNode | undefined {
    const { oLookahead } = this;
    // The prime of "v_1'" is that of the letter.
    const isPrime = this.IsPrimeLiteral() && this.scriptSign !== '_';
    if (isPrime || this.isSpecialScript(oLookahead) || this.isScriptSign()) {
      return this.GetExpSubSupLiteral(this.withoutHidden(base));
    }
    if (oLookahead.class === accent.id) {
      const content = this.withoutHidden(base);
      // An unchanged result means no hidden pair was dropped, and then ordinary parentheses go
      // instead. At most one pair is lost: "〖(a)〗" under an accent keeps its inner parentheses.
      return this.GetAccentOf(content === base ? this.withoutParentheses(base) : content);
    }
    if (this.isBelowOrAbove(oLookahead)) {
      return this.isOperandAt(1) ? this.GetScriptBelowOrAboveContent(this.withoutHidden(base)) : undefined;
    }
    // A name may carry scripts, accents and limits, but the sign that applies it is left for the
    // caller.
    if (isName) return undefined;
    // Inside a script the application sign is left unread, so it applies the whole scripted base
    // and not just the script's content.
    if (this.isApplication() && !this.isInScript) return this.GetFunctionApplication(base);
    // A line over or under what follows begins something new.
    const isBrace = oLookahead.class === hbrack.id && !'¯▁'.includes(oLookahead.data!);
    return isBrace && this.isOperandAt(1) ? this.GetSpecialHBracket(base) : undefined;
  },

  /** Brackets that are never seen only hold a base together. */
  withoutHidden(base: Content): Content {
    return isNode(base) && base.type === Struc.bracket_block && base.left === '〖'
      ? this.withoutParentheses(base)
      : base;
  },

  // Collects at most one upper and one lower script, in either order, into one node. In "x²^3" the
  // upper place is taken, so the loop breaks and GetScripts wraps "x²" as the base of a new node.
  GetExpSubSupLiteral(base: Content): ScriptNode {
    const { style } = this.oLookahead;
    const up: Content[] = [];
    const down: Content[] = [];
    while (!this.isApart) {
      const { oLookahead } = this;
      const data = oLookahead.data ?? '';
      if (this.IsPrimeLiteral() && !up.length) {
        up.push(this.GetPrimeLiteral());
      } else if (this.isSpecialScript(oLookahead)) {
        const list = raisedSigns.includes(data) ? up : down;
        if (list.length) break;
        list.push(this.GetSpecialScript(list === up ? raisedSigns : loweredSigns));
      } else if (this.isScriptSign()) {
        const list = data === '^' ? up : down;
        // Primes leave room for one more upper script: "f'^2" puts both the prime and the 2 into
        // the upper place.
        const isPrimed = list.length === 1 && list === up && this.isPrime(up[0]!);
        if (list.length && !isPrimed) break;
        this.EatToken(subSup.id);
        const { scriptSign } = this;
        // Only the first script restricts the signs inside it. In "x_1^2_3" the lower place is
        // filled when 2 is read, so "_3" may attach to the 2.
        this.scriptSign = up.length || down.length ? undefined : data;
        list.push(this.GetSoOperandLiteral(true));
        this.scriptSign = scriptSign;
      } else {
        break;
      }
    }
    const content = (list: Content[]): Content | undefined => (list.length ? GetContentOfLiteral(list) : undefined);
    return { type: Struc.sub_sub, value: base, ...given({ up: content(up), down: content(down) }), style };
  },

  isPrime(content: Content): boolean {
    return isNode(content) && content.type === Struc.char && /^[′″‴⁗]+$/u.test(content.value);
  },

  GetPrimeLiteral(): MathNode {
    const { style } = this.oLookahead;
    let value = '';
    // Apostrophes become "′" here, which isPrime relies on, since its pattern has no apostrophe.
    while (this.IsPrimeLiteral()) value += this.EatToken(this.oLookahead.class).data!.replace("'", '′');
    return this.textNode(value, style);
  },

  GetSpecialScript(signs: string): MathNode {
    const { style } = this.oLookahead;
    let value = '';
    // Takes a whole run from one list, so "x²⁺¹" yields the single text "2+1", and a lowered sign
    // ends it.
    while (this.oLookahead.data && signs.includes(this.oLookahead.data)) {
      value += UnicodeSpecialScript.get(this.EatToken(this.oLookahead.class).data!)!;
    }
    return this.textNode(value, style);
  },

  /** What a script holds. */
  GetSoOperandLiteral(isInScript: boolean): Content {
    const { data, style } = this.oLookahead;
    if (data === '∞' || data === '-∞') return this.EatToken(operator.id).data!;
    if (this.IsOperandLiteral()) return this.scriptContent();
    // A sign without an operand is a script by itself, as in "Na^+". A minus with an operand
    // behind it, as in "x^-1", becomes a minus node around that operand.
    const token = this.EatToken(this.oLookahead.class);
    if (data !== '-' || !isInScript || !this.IsOperandLiteral()) return this.textNode(token.data!, style);
    return { type: Struc.minus, value: this.scriptContent(true), style };
  },

  GetAccentOf(entity: Content): MathNode {
    const token = this.EatToken(accent.id);
    // An accent on a no-break space gets an empty base.
    const isBlank = isNode(entity) && entity.type === Struc.char && entity.value === '\u00a0';
    return { type: Struc.accent, base: isBlank ? {} : entity, value: token.data!, style: token.style };
  },

  /** A part below or above what stands before it. */
  GetScriptBelowOrAboveContent(base: Content): MathNode {
    const { data, style } = this.EatToken('┬');
    const isBelow = data === '┬' ? LIMIT_LOW : LIMIT_UP;
    const value = this.scriptContent();
    // An arrow becomes the base of a horizontal element that stores the side, as in "→┴a"; other
    // bases, such as "lim┬(x→0)", get a limit node.
    const isArrow = isNode(base) && base.type === Struc.char && horizontal.SearchU(base.value);
    if (isArrow) return { type: Struc.horizontal, hBrack: base, value, VJUSTType: isBelow, style };
    return { type: Struc.limit, base, value, isBelow, style };
  },

  /** What stands before the sign is applied to what stands behind it. */
  GetFunctionApplication(base: Content): MathNode {
    const { style } = this.EatToken(invisible.id);
    // Scripts right behind the application sign still belong to the function, not to its argument.
    // Reading them may set isApart, hence the reset before the argument.
    const value = this.isScriptSign() ? this.GetExpSubSupLiteral(base) : base;
    this.isApart = false;
    return { type: Struc.func, value, ...given({ third: this.functionArgument() }), style };
  },
});
