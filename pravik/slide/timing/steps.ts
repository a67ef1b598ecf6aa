// What happens on a slide travels as the text of its element. These are the elements in it.

/** An element, with its place in the text. */
export interface Step {
  readonly name: string;
  readonly start: number;
  end: number;
  readonly parent: Step | null;
  readonly children: Step[];
  /** The number of the drawing that it speaks of. */
  readonly drawing: number | null;
  isCut: boolean;
}

const tag = /<(\/?)([\w:.-]+)((?:"[^"]*"|'[^']*'|[^"'>])*?)(\/?)>/g;
const drawingNumber = /\bspid="(\d+)"/;
export function parseSteps(text: string): Step[] {
  const steps: Step[] = [];
  let open = null as Step | null;
  for (const { 0: whole, 1: isEnd, 2: name = '', 3: attributes = '', 4: isEmpty, index } of text.matchAll(tag)) {
    const end = index + whole.length;
    if (isEnd) {
      if (open) open.end = end;
      open = open?.parent ?? null;
      continue;
    }
    const drawing = drawingNumber.exec(attributes)?.[1];
    const step: Step = {
      name,
      start: index,
      end,
      parent: open,
      children: [],
      drawing: drawing === undefined ? null : Number(drawing),
      isCut: false,
    };
    open?.children.push(step);
    steps.push(step);
    if (!isEmpty) open = step;
  }
  return steps;
}

/** Where the content of an element stands. */
export const innerRange = (text: string, { start, end }: Step): [from: number, to: number] => {
  const from = text.indexOf('>', start) + 1;
  return text[from - 2] === '/' ? [from, from] : [from, text.lastIndexOf('<', end - 1)];
};
