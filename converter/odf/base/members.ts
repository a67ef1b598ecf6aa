import type { OdfElement } from './OdfElement.ts';

/** Rows and columns stand in groups too. */
export function members(node: OdfElement, name: string, isHeader = false): { node: OdfElement; isHeader: boolean }[] {
  return node.children.flatMap((child) => {
    if (child.name === name) return [{ node: child, isHeader }];
    const isGroup = /^table:table-(header-)?(rows?|columns?)(-group)?$/.test(child.name);
    return isGroup ? members(child, name, isHeader || child.name.includes('header')) : [];
  });
}
