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

/** Whether a break is all that its parent holds. */
export function checkOnlyBr(node: Node): boolean {
  const siblings = Array.from(node.parentNode?.childNodes ?? []).filter((one) => one !== node);
  return siblings.every((one) => one.nodeType === textNode && /^[\n\r\t]*$/.test(one.nodeValue ?? ''));
}

/** Whether nothing comes behind a break before a block begins or that of the break ends. */
export function checkBlockNext(node: Node): boolean {
  for (let next = node.nextSibling; next; next = next.nextSibling) {
    if (isBreak(next) || next.nodeType === commentNode) continue;
    if (next.nodeType !== textNode) return isBlockName(next.nodeName);
    if (next.nodeValue?.trim()) return false;
  }
  return true;
}
