import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { OfficeRecord } from '../escher/index.ts';
import type { PartLinks } from '../package/TargetPackage.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { Rec } from './codes.ts';
import { addressOf, type DeckMedia } from './media.ts';
import { readNamedShows } from './showSettings.ts';
import { textIn } from './textIn.ts';

const jumps = [undefined, 'nextslide', 'previousslide', 'firstslide', 'lastslide', 'lastslideviewed', 'endshow'];
/** Links within the presentation name no slide where they lead to one by its place. */
const places = ['nextslide', 'previousslide', 'firstslide', 'lastslide'];
const Action = { macro: 1, program: 2, jump: 3, link: 4, object: 5, media: 6, show: 7 } as const;
const Flag = { shines: 1, stopsSound: 2, returns: 4 } as const;
const macroName = 2;

/** Files are named by their paths, places of the web by their addresses. */
const addressed = (target: string): string => (target.includes('\\') ? addressOf(target) : target);

interface Address {
  readonly caption: string;
  readonly target: string;
  readonly place: string;
}

/** Where clicks lead, and what else they do. */
export class Actions {
  private readonly addresses: ReadonlyMap<number, Address>;
  private readonly shows: readonly string[];

  /** @param slideOf the name of the part of a slide, by the slide's number */
  constructor(
    document: OfficeRecord,
    private readonly media: DeckMedia,
    private readonly slideOf: (id: number) => string | undefined,
  ) {
    this.addresses = new Map(
      (document.child(Rec.objects)?.all(Rec.link) ?? []).map((record) => [
        record.child(Rec.linkAtom)?.reader().u32() ?? 0,
        { caption: textIn(record, 0), target: addressed(textIn(record, 1)), place: textIn(record, 3) },
      ]),
    );
    this.shows = readNamedShows(document).map(({ name }) => name);
  }

  /** What happens on a click, or when the pointer comes over something. */
  link(action: OfficeRecord, links: PartLinks): XmlElement | undefined {
    const reader = action.child(Rec.actionAtom)?.reader();
    if (!reader) return undefined;
    const sound = this.media.sound(reader.u32(), links);
    const address = this.addresses.get(reader.u32());
    const kind = reader.u8();
    const verb = reader.u8();
    const jump = jumps[reader.u8()];
    const flags = reader.u8();
    const placed = kind === Action.link && /^-?1,-1,/.test(address?.place ?? '') ? places[reader.u8()] : undefined;
    const returns = (flags & Flag.returns) > 0;
    const where = placed
      ? { action: `ppaction://hlinkshowjump?jump=${placed}` }
      : this.target(action, kind, { address, verb, jump, returns }, links);
    const stopsSound = (flags & Flag.stopsSound) > 0;
    if (!where && !sound && !stopsSound) return undefined;
    return xml(
      action.instance === 1 ? 'a:hlinkHover' : 'a:hlinkClick',
      {
        'r:id': '',
        ...(where ?? { action: 'ppaction://noaction' }),
        highlightClick: flags & Flag.shines ? 1 : undefined,
        endSnd: stopsSound ? 1 : undefined,
      },
      sound && xml('a:snd', sound),
    );
  }

  private target(
    action: OfficeRecord,
    kind: number,
    {
      address,
      verb,
      jump,
      returns,
    }: { address: Address | undefined; verb: number; jump: string | undefined; returns: boolean },
    links: PartLinks,
  ): { 'r:id'?: string; action?: string } | undefined {
    if (kind === Action.jump) return jump ? { action: `ppaction://hlinkshowjump?jump=${jump}` } : undefined;
    if (kind === Action.media) return { action: 'ppaction://media' };
    if (kind === Action.object) return { action: `ppaction://ole?verb=${verb}` };
    if (kind === Action.macro) {
      const name = textIn(action, macroName);
      return name ? { action: `ppaction://macro?name=${name}` } : undefined;
    }
    if (!address) return undefined;
    const { caption, target, place } = address;
    if (kind === Action.show) {
      const id = this.shows.findIndex((name) => name === caption || name === target || name === place);
      return id < 0 ? undefined : { action: `ppaction://customshow?id=${id}${returns ? '&return=true' : ''}` };
    }
    if (kind === Action.program)
      return target ? { 'r:id': links.link(target), action: 'ppaction://program' } : undefined;
    if (kind !== Action.link) return undefined;
    const slide = /^(\d+),/.exec(place)?.[1];
    const part = slide && this.slideOf(Number(slide));
    if (part) return { 'r:id': links.relate(Types.slide.relationType, part), action: 'ppaction://hlinksldjump' };
    return target ? { 'r:id': links.link(place ? `${target}#${place}` : target) } : undefined;
  }
}
