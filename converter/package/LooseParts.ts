import { named } from '#pravik/common/base/named.ts';
import {
  type OpenXmlPackage,
  type OpenXmlPart,
  OpenXmlRelationship,
} from '#pravik/common/xml/package/OpenXmlPackage.ts';
import { type PartType, Types } from '#pravik/common/xml/package/partTypes.ts';

const kindOf = (relationType: string): string => relationType.slice(relationType.lastIndexOf('/') + 1);

const kindsByType = new Map<string, string>(
  Object.values(Types).map(({ contentType, relationType }: PartType) => [contentType, kindOf(relationType)]),
);
// Any part can be called so.
kindsByType.delete('application/xml');
/** Where the type of a part is lost, too, its name tells its kind. */
const kindsByName = Object.values(Types)
  .filter(({ filename }: PartType) => filename.includes('.'))
  .map(({ filename, relationType }: PartType) => {
    const pattern = filename.replaceAll('.', String.raw`\.`).replace('[N]', String.raw`\d*`);
    return [new RegExp(`^${pattern}$`, 'i'), kindOf(relationType)] as const;
  });

/** What only the main part has, though others refer to it. */
const ofMainPart = new Set(['slide', 'slideMaster', 'notesMaster', 'worksheet']);

/** What elements and attributes refer to. */
const references: Readonly<Record<string, string | undefined>> = named({
  headerReference: 'header',
  footerReference: 'footer',
  blip: 'image',
  svgBlip: 'image',
  imagedata: 'image',
  chart: 'chart',
  sldId: 'slide',
  sldMasterId: 'slideMaster',
  sldLayoutId: 'slideLayout',
  notesMasterId: 'notesMaster',
  sheet: 'worksheet',
  drawing: 'drawing',
  legacyDrawing: 'vmlDrawing',
  tablePart: 'table',
  OLEObject: 'oleObject',
  oleObj: 'oleObject',
  'relIds dm': 'diagramData',
  'relIds lo': 'diagramLayout',
  'relIds qs': 'diagramQuickStyle',
  'relIds cs': 'diagramColors',
  hyperlink: 'hyperlink',
  hlinkClick: 'hyperlink',
});
const tag = /<(?:\w+:)?(\w+)(\s[^<>]*)>/g;
const reference = /\s\w+:(id|embed|pict|dm|lo|qs|cs)="([^"]+)"/g;

const byNumber = new Intl.Collator('en', { numeric: true }).compare;

/** The parts of a package that no list of relationships leads to: where such a list is damaged, they are what it has lost. */
export class LooseParts {
  private readonly parts: OpenXmlPackage;
  private kinds: Map<string, OpenXmlPart[]> | undefined;
  /** Where the lists of all parts lead. */
  private readonly targets = new Map<OpenXmlPart, Set<OpenXmlPart | null>>();
  private readonly reached = new Set<OpenXmlPart | null>();
  private readonly completed = new Set<OpenXmlPart>();

  constructor(parts: OpenXmlPackage) {
    this.parts = parts;
  }

  private sortKinds(): Map<string, OpenXmlPart[]> {
    const kinds = new Map<string, OpenXmlPart[]>();
    for (const part of this.parts.parts.values()) {
      const type = part.contentType?.replace(/^image\/.*/, 'image') ?? '';
      const kind = kindsByType.get(type) ?? kindsByName.find(([name]) => name.test(part.uri))?.[1];
      if (!kind) continue;
      const all = kinds.get(kind);
      if (all) all.push(part);
      else kinds.set(kind, [part]);
    }
    for (const all of kinds.values()) all.sort((one, other) => byNumber(one.uri, other.uri));
    return kinds;
  }

  private followLists(): void {
    for (const part of [this.parts.getRootPart(), ...this.parts.parts.values()]) {
      if (part.uri.endsWith('.rels')) continue;
      const all = part.getRels().rels.map(({ targetFullName }) => this.parts.getPart(targetFullName));
      this.targets.set(part, new Set(all));
      for (const target of all) this.reached.add(target);
    }
  }

  /** Those of a kind that can belong to a part, in the order of their numbers: nobody has them, or they name it themselves. */
  private ofKind(kind: string, owner: OpenXmlPart): OpenXmlPart[] {
    this.kinds ??= this.sortKinds();
    const all = this.kinds.get(kind);
    if (!all) return [];
    if (this.targets.size === 0) this.followLists();
    return all.filter(
      (part) =>
        !this.leadsTo(owner, part) && (!this.reached.has(part) || ofMainPart.has(kind) || this.leadsTo(part, owner)),
    );
  }

  private leadsTo(from: OpenXmlPart, to: OpenXmlPart): boolean {
    return this.targets.get(from)?.has(to) ?? false;
  }

  private relate(owner: OpenXmlPart, part: OpenXmlPart, kind: string, id: string): OpenXmlRelationship {
    const type = Object.values(Types).find(({ relationType }) => kindOf(relationType) === kind)!.relationType;
    const relation = new OpenXmlRelationship(this.parts, owner, id, type, part.uri);
    owner.getRels().rels.push(relation);
    this.targets.get(owner)?.add(part);
    this.reached.add(part);
    return relation;
  }

  /**
   * The ids by which a main part knows the parts of a kind, all of which belong to it. Their numbers tell the order that
   * people see, and where some are lost, those of the parts.
   */
  idsOf(main: OpenXmlPart, kind: string): string[] {
    const listed = main.getRels().rels.filter(({ relationshipType }) => kindOf(relationshipType) === kind);
    const known = listed.filter(({ targetFullName }) => this.parts.getPart(targetFullName));
    const others = this.ofKind(kind, main).map((part) => this.relate(main, part, kind, main.getRels().getNextRId()));
    // Some programs make up ids that are no numbers.
    const isInOrder = others.length === 0 && known.every(({ relationshipId }) => /^rId\d+$/i.test(relationshipId));
    const key = isInOrder ? 'relationshipId' : 'targetFullName';
    return [...known, ...others]
      .sort((one, other) => byNumber(one[key], other[key]))
      .map(({ relationshipId }) => relationshipId);
  }

  /** The one of a kind that belongs to a part: it lies beside that, or refers back to it. */
  find(owner: OpenXmlPart, kind: string): OpenXmlRelationship | undefined {
    const folder = owner.uri.slice(0, owner.uri.lastIndexOf('/') + 1);
    const part = this.ofKind(kind, owner).find((one) => one.uri.startsWith(folder) || this.leadsTo(one, owner));
    return part && this.relate(owner, part, kind, owner.getRels().getNextRId());
  }

  /**
   * Gives the references of a part that lead nowhere what they can have meant. Answers the kinds of those that were found,
   * and of those that were not.
   */
  complete(owner: OpenXmlPart, read: () => string): { readonly found: string[]; readonly lost: string[] } {
    const [found, lost]: string[][] = [[], []];
    if (this.completed.has(owner)) return { found, lost };
    this.completed.add(owner);
    const known = new Set(owner.getRels().rels.map(({ relationshipId }) => relationshipId));
    const open = new Map<string, string>();
    for (const [, name, attributes] of read().matchAll(tag))
      for (const [, attribute, id] of attributes!.matchAll(reference)) {
        const kind = references[name!] ?? references[`${name} ${attribute}`];
        if (kind && !known.has(id!)) open.set(id!, kind);
      }
    for (const [id, kind] of [...open].sort(([one], [other]) => byNumber(one, other))) {
      const [part] = this.ofKind(kind, owner);
      if (part) this.relate(owner, part, kind, id);
      (part ? found : lost).push(kind);
    }
    return { found, lost };
  }
}
