import { type XmlElement, xml } from '../xml/XmlElement.ts';

/** How letters stand: upright, bold, slanted or both. */
const styles = ['p', 'b', 'i', 'bi'];
const scripts = ['roman', 'script', 'fraktur', 'double-struck', 'sans-serif', 'monospace'];

/** The parts of formulas, without the letter that all of them begin with in a file of text. */
const parts = new Set(
  `acc accPr aln alnScr argPr argSz bar barPr baseJc begChr borderBox borderBoxPr box boxPr brk cGp cGpRule chr count cSp
  ctrlPr d deg degHide den diff dPr e endChr eqArr eqArrPr f fName fPr func funcPr groupChr groupChrPr grow hideBot hideLeft
  hideRight hideTop lim limLoc limLow limLowPr limUpp limUppPr m maxDist mc mcJc mcPr mcs mPr mr nary naryPr noBreak num
  objDist opEmu phant phantPr plcHide pos r rad radPr rSp rSpRule sepChr show shp sPre sPrePr sSub sSubPr sSubSup
  sSubSupPr sSup sSupPr strikeBLTR strikeH strikeTLBR strikeV sub subHide sup supHide transp type vertJc zeroAsc zeroDesc
  zeroWid`.split(/\s+/),
);

/** Builds a formula: its groups have the names that the open standard has for the same parts. */
export class Formula {
  private readonly root = xml('m:oMath');
  private readonly open: XmlElement[] = [this.root];
  /** It stands in a line of its own. */
  private isApart = false;

  get element(): XmlElement | undefined {
    if (this.root.children.length === 0) return undefined;
    return this.isApart ? xml('m:oMathPara', {}, this.root) : this.root;
  }

  private get last(): XmlElement {
    return this.open.at(-1)!;
  }

  /** Whether a word begins a part, which ends with its group. */
  begin(word: string, value: number | null): boolean {
    const name = word.slice(1);
    if (name === 'oMathPara') this.isApart = true;
    // What is said of its line is read, and left out.
    if (name === 'oMathParaPr') {
      this.open.push(xml('m:oMathParaPr'));
      return true;
    }
    if (this.last.name === 'm:r') {
      const look =
        word === 'mnor'
          ? xml('m:nor')
          : word === 'msty'
            ? xml('m:sty', { 'm:val': styles[value ?? 2] ?? 'i' })
            : word === 'mscr' && value
              ? xml('m:scr', { 'm:val': scripts[value] ?? 'roman' })
              : undefined;
      const known = this.last.child('m:rPr');
      if (look && known) known.add(look);
      else if (look) this.last.children.unshift(xml('m:rPr', {}, look));
      return false;
    }
    if (!word.startsWith('m') || !parts.has(name)) return false;
    const part = xml(`m:${name}`);
    this.last.add(part);
    this.open.push(part);
    return true;
  }

  end(): void {
    if (this.open.length < 2) return;
    const part = this.open.pop()!;
    // Settings have their value as a text.
    if (part.name === 'm:r' || part.text === '') return;
    part.set('m:val', part.text.trim() || part.text);
    part.text = '';
  }

  addLetters(letters: string): void {
    const { last } = this;
    if (last.name === 'm:r') {
      const known = last.child('m:t');
      if (known) known.text += letters;
      else last.add(xml('m:t', { 'xml:space': 'preserve' }, letters));
    } else if (last.name !== 'm:oMath' && (letters.trim() || last.text)) last.text += letters;
  }
}
