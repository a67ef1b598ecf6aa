import { XmlElement } from '../xml/XmlElement.ts';
import type { Attributes } from './values.ts';

/** The elements of a set of properties: they come in any order and are written in that of the standard. */
export class Properties {
  private readonly found = new Map<string, XmlElement>();

  /** Adds to what an element says; a later word on the same counts. */
  set(name: string, attributes: Attributes = {}): void {
    const element = this.obtain(name);
    for (const key in attributes) {
      const value = attributes[key];
      if (value !== undefined) element.set(key, value);
    }
  }

  /** Says something anew. */
  replace(name: string, attributes: Attributes | undefined): void {
    this.found.delete(name);
    if (attributes) this.set(name, attributes);
  }

  value(name: string, value: string | number | undefined): void {
    if (value !== undefined) this.set(name, { 'w:val': value });
  }

  flag(name: string, isOn: boolean): void {
    this.replace(name, isOn ? {} : { 'w:val': 0 });
  }

  obtain(name: string): XmlElement {
    let element = this.found.get(name);
    if (!element) this.found.set(name, (element = new XmlElement(name)));
    return element;
  }

  get(name: string): XmlElement | undefined {
    return this.found.get(name);
  }

  remove(name: string): void {
    this.found.delete(name);
  }

  clear(): void {
    this.found.clear();
  }

  toXml(name: string, order: readonly string[]): XmlElement | undefined {
    if (this.found.size === 0) return undefined;
    const element = new XmlElement(name);
    for (const child of order) {
      const found = this.found.get(child);
      if (found) element.children.push(found);
    }
    return element;
  }
}
