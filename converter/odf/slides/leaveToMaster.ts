import { isSameElement, type XmlElement } from '../../xml/XmlElement.ts';

/** Leaves out of one look what another one says too. */
function leaveOut(own: XmlElement | undefined, master: XmlElement | undefined): void {
  if (!own || !master) return;
  for (let at = own.attributes.length - 2; at >= 0; at -= 2)
    if (master.get(own.attributes[at]!) === own.attributes[at + 1]) own.attributes.splice(at, 2);
  own.children = own.children.filter((child) => !master.children.some((other) => isSameElement(child, other)));
}

/** Titles and outlines follow their master: they keep no more than what is different about them. */
export function leaveToMaster(shapes: readonly XmlElement[], styles: XmlElement): void {
  for (const shape of shapes) {
    const type = shape.find('p:nvSpPr', 'p:nvPr', 'p:ph')?.get('type');
    if (type !== 'title' && type !== 'body') continue;
    const levels = styles.child(type === 'title' ? 'p:titleStyle' : 'p:bodyStyle');
    for (const paragraph of shape.child('p:txBody')?.all('a:p') ?? []) {
      const own = paragraph.child('a:pPr');
      const master = levels?.child(`a:lvl${Number(own?.get('lvl') ?? 0) + 1}pPr`);
      const letters = master?.child('a:defRPr');
      leaveOut(own, master);
      for (const part of paragraph.children)
        leaveOut(part.name === 'a:endParaRPr' ? part : part.child('a:rPr'), letters);
    }
  }
}
