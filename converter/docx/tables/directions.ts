import { XmlElement } from '../../xml/XmlElement.ts';

// A text in a direction of its own stands between two characters that say so. Files have an element for it.

const starts: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  'w:dir': { ltr: '\u202a', rtl: '\u202b' },
  'w:bdo': { ltr: '\u202d', rtl: '\u202e' },
};
export const endOfDirection = '\u202c';

export const startOfDirection = (element: XmlElement): string => starts[element.name]![element.get('w:val') ?? 'ltr']!;

const byLetter = new Map(
  Object.entries(starts).flatMap(([name, letters]) =>
    Object.entries(letters).map(([value, letter]) => [letter, [name, value]] as const),
  ),
);

/** The letter of a run that holds no other. One with a look of its own was a letter in the file, too. */
function letterOf({ name, children }: XmlElement): string | undefined {
  const [only] = children;
  return name === 'w:r' && children.length === 1 && only!.name === 'w:t' ? only!.text : undefined;
}

/** Puts what stands between two such characters into an element again. A character without its like stays a letter. */
export function joinDirections(children: XmlElement[]): XmlElement[] {
  if (!children.some((child) => letterOf(child) === endOfDirection)) return children;
  const open: { run: XmlElement; element: XmlElement }[] = [];
  const result: XmlElement[] = [];
  const top = (): XmlElement[] => open.at(-1)?.element.children ?? result;
  for (const child of children) {
    const letter = letterOf(child);
    const start = letter === undefined ? undefined : byLetter.get(letter);
    if (start) open.push({ run: child, element: new XmlElement(start[0], { 'w:val': start[1] }) });
    else if (letter === endOfDirection && open.length) {
      const { element } = open.pop()!;
      top().push(element);
    } else top().push(child);
  }
  while (open.length) {
    const { run, element } = open.pop()!;
    top().push(run, ...element.children);
  }
  return result;
}
