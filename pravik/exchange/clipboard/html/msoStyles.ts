// The style sheets of office programs: rules that browsers drop tell of styles, lists and pages.

/** A rule: what it is for, and its properties. */
export class MsoStyleClass {
  selector = '';
  readonly attributes: Record<string, string> = {};
}

/** Reads one style sheet, letter by letter. */
export class MsoStyleParser {
  str: string;
  classes: MsoStyleClass[] = [];
  private msoClass: MsoStyleClass | null = null;
  private startAttrs = false;
  private attrName: string | null = null;
  private attrVal: string | null = null;
  private startComment = false;
  private isQuoted = false;

  constructor(text = '') {
    this.str = text;
  }

  /** Makes the parser ready for another text. */
  clean(): void {
    this.classes = [];
    this.msoClass = null;
    this.startAttrs = false;
    this.attrName = null;
    this.attrVal = null;
    this.startComment = false;
    this.isQuoted = false;
  }
  setStr(text: string): void {
    this.str = text;
  }

  parse(): void {
    const { str } = this;
    for (let at = 0; at < str.length; at++) {
      const letter = str[at]!;
      if (letter === '\n' || letter === '\t' || letter === '\r') continue;
      if (this.startComment) {
        if (!str.startsWith('*/', at)) continue;
        this.startComment = false;
        at++;
      } else if (str.startsWith('<!--', at)) at += 3;
      else if (str.startsWith('/*', at)) {
        this.startComment = true;
        at++;
      } else if (letter === '{') this.startAttrs = true;
      else if (letter === '}') this.endReadClass();
      else if (this.startAttrs) this.readAttribute(letter);
      else {
        this.msoClass ??= new MsoStyleClass();
        this.msoClass.selector += letter;
      }
    }
  }

  private readAttribute(letter: string): void {
    if (letter === '"' && this.attrVal !== null) this.isQuoted = !this.isQuoted;
    if (letter === ';' && !this.isQuoted) this.endAttribute();
    else if (this.attrVal !== null) this.attrVal += letter;
    else if (letter === ':') this.attrVal = '';
    else this.attrName = (this.attrName ?? '') + letter;
  }

  private endAttribute(): void {
    const name = this.attrName?.trim();
    this.msoClass ??= new MsoStyleClass();
    if (name) this.msoClass.attributes[name] = this.attrVal?.trim() ?? '';
    this.attrName = null;
    this.attrVal = null;
    this.isQuoted = false;
  }

  endReadClass(): void {
    this.endAttribute();
    if (this.msoClass) this.classes.push(this.msoClass);
    this.msoClass = null;
    this.startAttrs = false;
  }
}

/** The style sheets of a pasted page. */
export class MsoStylesParser {
  readonly node: Element;
  readonly styleParsers: MsoStyleParser[] = [];
  _isInit = false;

  constructor(node: Element) {
    this.node = node;
  }

  init(): void {
    if (this._isInit) return;
    for (const style of this.node.ownerDocument.querySelectorAll('style')) {
      const parser = new MsoStyleParser(style.textContent ?? '');
      parser.parse();
      this.styleParsers.push(parser);
    }
    this._isInit = true;
  }

  /** The properties of the first rule that has this among what it is for. */
  find(selector: string): Readonly<Record<string, string>> | null {
    this.init();
    for (const { classes } of this.styleParsers) {
      const found = classes.find((one) => one.selector.split(',').some((name) => name.trim() === selector));
      if (found) return found.attributes;
    }
    return null;
  }
}

const digit = /^[\da-f]$/i;
const escapeLength = 4;

/** The text of a list level without its escapes: a backslash before four digits stands for a letter. */
export function plainLevelText(text: string): string {
  let result = '';
  let code: string | null = null;
  for (const letter of text) {
    if (letter === '"') continue;
    if (code === null) {
      if (letter === '\\') code = '';
      else result += letter;
    } else if (digit.test(letter)) {
      code += letter;
      if (code.length < escapeLength) continue;
      result += String.fromCharCode(Number.parseInt(code, 16));
      code = null;
    } else {
      result += letter;
      code = null;
    }
  }
  return result;
}
