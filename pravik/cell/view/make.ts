/** Makes an element of the view. */
export function make<Name extends keyof HTMLElementTagNameMap>(
  name: Name,
  style: string,
  parent: HTMLElement,
): HTMLElementTagNameMap[Name] {
  const element = document.createElement(name);
  element.style.cssText = style;
  parent.append(element);
  return element;
}
