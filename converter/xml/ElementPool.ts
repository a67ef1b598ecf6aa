import { elementToText, type XmlElement, xml } from './XmlElement.ts';

/** A list in which equal elements stand once. */
export class ElementPool {
  readonly elements: XmlElement[] = [];
  private readonly places = new Map<string, number>();

  add(element: XmlElement): number {
    const key = elementToText(element);
    let place = this.places.get(key);
    if (place === undefined) {
      place = this.elements.push(element) - 1;
      this.places.set(key, place);
    }
    return place;
  }

  list(name: string): XmlElement {
    return xml(name, { count: this.elements.length }, this.elements);
  }
}
