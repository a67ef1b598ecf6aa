import type { XmlElement } from '../xml/XmlElement.ts';

// Equations in one line of letters, for programs that know none: R = U/I, x = √(a^2+b^2).

/** A letter, a number, a word, or what has brackets of its own: it stays one thing beside others. */
function isWhole(place: XmlElement, text: string): boolean {
  if (/^(?:\p{L}\p{M}*|\d+(?:[.,]\d+)?|\P{L})?$/u.test(text)) return true;
  const [only, ...others] = place.children;
  if (others.length > 0) return false;
  // Letters that lean are factors.
  const isUpright = only?.find('m:rPr', 'm:sty')?.get('m:val') === 'p' || !!only?.find('m:rPr', 'm:nor');
  return only?.name === 'm:d' || (isUpright && /^\p{L}+$/u.test(text));
}

/** What stands in a place of an element, as one thing. */
function part(element: XmlElement, name: string): string {
  const place = element.child(name);
  if (!place) return '';
  const text = linearEquation(place);
  return isWhole(place, text) ? text : `(${text})`;
}
const textIn = (element: XmlElement, name: string): string => element.all(name).map(linearEquation).join('');

const isOn = (element: XmlElement | undefined): boolean =>
  !!element && !/^(?:0|off|false)$/.test(element.get('m:val') ?? '');

/** What stands below and above something. */
function scripts(element: XmlElement, below = 'm:sub', above = 'm:sup'): string {
  const [low, high] = [part(element, below), part(element, above)];
  return (low && `_${low}`) + (high && `^${high}`);
}
/** A function or a sum, and what it is of. */
const before = (name: string, rest: string): string => name + (/^[([{|]/.test(rest) || !rest ? '' : ' ') + rest;

/** A sign over or under a letter. */
const marked = (element: XmlElement, mark: string): string => {
  const text = textIn(element, 'm:e');
  return /^\p{L}$/u.test(text) && /^\p{M}$/u.test(mark) ? text + mark : text;
};

const kinds: Readonly<Record<string, ((element: XmlElement) => string) | undefined>> = {
  'm:f': (element) => {
    const [above, below] = [part(element, 'm:num'), part(element, 'm:den')];
    const isFraction = element.find('m:fPr', 'm:type')?.get('m:val') !== 'noBar';
    return isFraction ? `${above}/${below}` : `${above}¦${below}`;
  },
  'm:rad': (element) => {
    const degree = isOn(element.find('m:radPr', 'm:degHide')) ? '' : textIn(element, 'm:deg');
    const root = { '': '√', 2: '√', 3: '∛', 4: '∜' }[degree];
    return root ? root + part(element, 'm:e') : `√(${degree}&${textIn(element, 'm:e')})`;
  },
  'm:sSup': (element) => part(element, 'm:e') + scripts(element),
  'm:sSub': (element) => part(element, 'm:e') + scripts(element),
  'm:sSubSup': (element) => part(element, 'm:e') + scripts(element),
  'm:sPre': (element) => scripts(element) + part(element, 'm:e'),
  'm:limLow': (element) => part(element, 'm:e') + scripts(element, 'm:lim'),
  'm:limUpp': (element) => part(element, 'm:e') + scripts(element, '', 'm:lim'),
  'm:nary': (element) =>
    before((element.find('m:naryPr', 'm:chr')?.get('m:val') ?? '∫') + scripts(element), textIn(element, 'm:e')),
  'm:func': (element) => before(textIn(element, 'm:fName'), textIn(element, 'm:e')),
  'm:d': (element) => {
    const [begin = '(', between = '|', end = ')'] = ['m:begChr', 'm:sepChr', 'm:endChr'].map((name) =>
      element.find('m:dPr', name)?.get('m:val'),
    );
    return begin + element.all('m:e').map(linearEquation).join(between) + end;
  },
  'm:m': (element) =>
    element
      .all('m:mr')
      .map((row) => row.all('m:e').map(linearEquation).join(', '))
      .join('; '),
  'm:eqArr': (element) => element.all('m:e').map(linearEquation).join('; '),
  'm:acc': (element) => marked(element, element.find('m:accPr', 'm:chr')?.get('m:val') ?? '\u0302'),
  'm:bar': (element) => marked(element, element.find('m:barPr', 'm:pos')?.get('m:val') === 'top' ? '\u0305' : '\u0332'),
};

/** An element that has no brackets goes on with what is written right behind it. */
const isOpen = ({ name }: XmlElement): boolean => !!kinds[name] && !/^m:(?:d|acc|bar)$/.test(name);

/** An equation, or a part of one, as one line. Some parts need a blank between them: "2 1/3" is not "21/3". */
export function linearEquation(element: XmlElement): string {
  const whole = kinds[element.name]?.(element);
  if (whole !== undefined) return whole;
  return element.children.reduce((line, child, place) => {
    const letters = linearEquation(child);
    const last = element.children[place - 1];
    const isJoined = (last && isOpen(last)) || (child.name === 'm:f' && /[\p{L}\p{N}]$/u.test(line));
    return line + (isJoined && /^[\p{L}\p{N}]/u.test(letters) ? ' ' : '') + letters;
  }, element.text);
}
