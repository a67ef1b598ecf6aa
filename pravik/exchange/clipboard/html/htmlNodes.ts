const blockNames = new Set(
  (
    'address article aside blockquote body center dd details dir div dl dt fieldset figcaption figure footer form h1 h2 h3 ' +
    'h4 h5 h6 header hr li main menu nav ol p pre section summary table tbody td tfoot th thead tr ul'
  ).split(' '),
);

/** Whether elements of this name are blocks, whatever a style sheet says. */
export const isBlockName = (name: string): boolean => blockNames.has(name.toLowerCase());

const textNode = 3;
const commentNode = 8;

const isBreak = (node: Node): boolean => /^br$/i.test(node.nodeName);

/** Whether nothing comes behind a break before a block begins or that of the break ends. */
export function checkBlockNext(node: Node, isBlock: (element: Element) => boolean): boolean {
  for (let next = node.nextSibling; next; next = next.nextSibling) {
    if (isBreak(next) || next.nodeType === commentNode) continue;
    if (next.nodeType !== textNode) return isBlock(next as Element);
    if (next.nodeValue?.trim()) return false;
  }
  // Behind an element within a line, the line goes on.
  const { parentElement: parent } = node;
  return !parent || isBlock(parent) || checkBlockNext(parent, isBlock);
}
