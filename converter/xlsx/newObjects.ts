import type { TargetLinks } from '../binary/state.ts';
import { addObject, type EmbeddedObject } from '../package/embeddedPart.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { type ControlParts, spreadObjects } from './objects.ts';
import { newerOnly } from './SheetWriter.ts';
import { settingsOf } from './tables/embeddedObjects.ts';

export interface PlacedObject {
  readonly object: EmbeddedObject;
  /** The name of the picture that shows it. */
  readonly picture: string;
  /** The anchor that a drawing would have there, with both its ends. */
  readonly place: XmlElement;
}

/**
 * Gives a new sheet its objects of other programs, and lists the form controls that it has already; the shapes of both belong
 * into the part to which its notes lead, too.
 */
export function newObjects(
  links: TargetLinks,
  placed: readonly PlacedObject[],
  controls: ControlParts = { controls: [], objects: [], shapes: [], standIns: [] },
): {
  readonly list: XmlElement | undefined;
  readonly controls: XmlElement | undefined;
  readonly shapes: readonly XmlElement[];
} {
  const objects = placed.map(({ object, picture, place }) => {
    const id = addObject(links, object);
    const shown = links.picture(picture)[1];
    if (!object.control)
      return xml('oleObject', { progId: object.program, 'r:id': id, picture }, settingsOf(shown, place));
    const { name, linkedCell, listFillRange } = object.control;
    const settings = settingsOf(shown, place, 'control');
    for (const [key, value] of Object.entries({ linkedCell, listFillRange })) if (value) settings.set(key, value);
    return xml('control', { name, 'r:id': id, picture }, settings);
  });
  spreadObjects(controls, objects);
  const listOf = (name: 'oleObjects' | 'controls', children: readonly XmlElement[]): XmlElement | undefined =>
    children.length ? newerOnly(xml(name, {}, children)) : undefined;
  return {
    list: listOf('oleObjects', controls.objects),
    controls: listOf('controls', controls.controls),
    shapes: controls.shapes,
  };
}
