import { markers } from '../../common/base/codes/clipboard.ts';

// Where the editors' own data is in what comes from the clipboard: as a value of its own, as bytes, or in the class of
// the first element of copied HTML, which every other application leaves alone.

/** Own data by the editor that wrote it. */
export interface InternalPayloads {
  base64FromExcel: string | null;
  base64FromWord: string | null;
  base64FromPresentation: string | null;
  base64FromPDF: string | null;
}

type Payload = keyof InternalPayloads;

const presentation = ['base64FromPresentation', markers.presentation] as const;
const word = ['base64FromWord', markers.word] as const;
const excel = ['base64FromExcel', markers.excel] as const;
const pdf = ['base64FromPDF', markers.pdf] as const;

const signatures: Readonly<Record<string, Payload | undefined>> = {
  PPTY: 'base64FromPresentation',
  DOCY: 'base64FromWord',
  XLSY: 'base64FromExcel',
};

const signatureLength = 4;

const none = (): InternalPayloads => ({
  base64FromExcel: null,
  base64FromWord: null,
  base64FromPresentation: null,
  base64FromPDF: null,
});

function find(text: string, order: readonly (readonly [Payload, string])[], into: InternalPayloads): void {
  // Data of many cells is long, and stands alone.
  const alone = text.includes(' ') ? undefined : order.find(([, marker]) => text.startsWith(marker));
  if (alone) {
    into[alone[0]] = text.slice(alone[1].length);
    return;
  }
  const found = order.find(([, marker]) => text.includes(marker));
  if (found) into[found[0]] = text.split(found[1])[1]!;
}

/** The class that holds own data: that of the first element, or of the first one in it, and so on. */
export function searchBinaryClass(node: Element): string | null {
  for (let element = node.firstElementChild; element; element = element.firstElementChild) {
    const className = element.getAttribute('class') ?? '';
    if (Object.values(markers).some((marker) => className.includes(marker))) return className;
  }
  return null;
}

export function _getClassBinaryFromHtml(node: Element | null, data?: string | Uint8Array | null): InternalPayloads {
  const payloads = none();
  if (data instanceof Uint8Array) {
    const kind = signatures[String.fromCharCode(...data.subarray(0, signatureLength))];
    if (kind) payloads[kind] = Array.from(data, (byte) => String.fromCharCode(byte)).join('');
  } else if (data) find(data, [presentation, word, excel, pdf], payloads);
  else if (node)
    for (const token of searchBinaryClass(node)?.split(' ') ?? [])
      find(token, [excel, word, presentation, pdf], payloads);
  return payloads;
}

const elementNode = 1;
const commentNode = 8;

/** Whether HTML is one picture and nothing else. */
export function checkOnlyOneImage(node: Node | null | undefined): boolean {
  const nodes = Array.from(node?.childNodes ?? []).filter(
    ({ nodeType, nodeName }) => nodeType !== commentNode && !/^(?:style|script)$/i.test(nodeName),
  );
  return nodes.length === 1 && nodes[0]!.nodeType === elementNode && /^img$/i.test(nodes[0]!.nodeName);
}
