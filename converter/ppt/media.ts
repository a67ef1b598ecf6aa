import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { OfficeRecord } from '../escher/index.ts';
import type { FoundPictures } from '../package/foreignFile.ts';
import type { PartLinks, TargetPackage } from '../package/TargetPackage.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { Rec } from './codes.ts';
import { textIn } from './textIn.ts';

interface Sound {
  readonly name: string;
  readonly ending: string;
  readonly bytes: Uint8Array;
}

/** What a shape plays: a sound of the presentation, or a file beside it. */
interface Played {
  readonly isVideo: boolean;
  readonly sound?: number;
  readonly address?: string;
}

const videoKinds: readonly number[] = [Rec.film, Rec.otherFilm];
const soundKinds: readonly number[] = [Rec.midi, Rec.linkedSound];
const embeddedMedia = '{DAA4B4D4-6D71-4841-9C94-3DE7FCFB9230}';

/** The path of a file as an address. */
export function addressOf(path: string): string {
  const steps = encodeURI(path.replaceAll('\\', '/'));
  if (/^[a-z]:\//i.test(steps)) return `file:///${steps}`;
  return steps.startsWith('//') ? `file:${steps}` : steps;
}

/** The sounds and films of a presentation. Its sounds lie within it, films beside it. */
export class DeckMedia {
  private readonly sounds: ReadonlyMap<number, Sound>;
  private readonly played: ReadonlyMap<number, Played>;

  constructor(
    document: OfficeRecord,
    private readonly found: FoundPictures,
    private readonly target: TargetPackage,
  ) {
    this.sounds = new Map(
      (document.child(Rec.sounds)?.all(Rec.sound) ?? []).flatMap((record) => {
        const bytes = record.child(Rec.soundData)?.data;
        const ending = /\w+$/.exec(textIn(record, 1))?.[0].toLowerCase() ?? 'wav';
        return bytes?.length ? [[Number(textIn(record, 2)), { name: textIn(record, 0), ending, bytes }]] : [];
      }),
    );
    this.played = new Map(
      (document.child(Rec.objects)?.children ?? []).flatMap((record): [number, Played][] => {
        const isVideo = videoKinds.includes(record.type);
        const about = isVideo ? record.child(Rec.video) : record;
        const id = about?.child(Rec.mediaAtom)?.reader().u32();
        if (!about || id === undefined) return [];
        if (record.type === Rec.ownSound)
          return [[id, { isVideo, sound: about.child(Rec.ownSoundAtom)?.reader().u32() ?? 0 }]];
        const path = isVideo || soundKinds.includes(record.type) ? textIn(about, 0) : '';
        return path ? [[id, { isVideo, address: addressOf(path) }]] : [];
      }),
    );
  }

  /** A sound of the presentation as those refer to it that play it; nothing for one that is not there. */
  sound(id: number, links: PartLinks): { 'r:embed': string; name: string } | undefined {
    const sound = this.sounds.get(id);
    const part = sound && this.target.addPicture(this.found.addMedia(sound.bytes, sound.ending));
    return part ? { 'r:embed': links.relate(Types.audio.relationType, part), name: sound!.name } : undefined;
  }

  /** What the picture of a film or a sound says of it. */
  playedBy(object: number, links: PartLinks): XmlElement[] {
    const played = this.played.get(object);
    if (!played) return [];
    const { isVideo, address } = played;
    const name = isVideo ? 'a:videoFile' : 'a:audioFile';
    const { relationType } = isVideo ? Types.video : Types.audio;
    if (address) return [xml(name, { 'r:link': links.relate(relationType, address, true) })];
    const sound = this.sounds.get(played.sound ?? 0);
    if (!sound) return [];
    const { link, embedded } = links.media(this.found.addMedia(sound.bytes, sound.ending), isVideo);
    const inside = xml('p:ext', { uri: embeddedMedia }, xml('p14:media', { 'r:embed': embedded }));
    return [xml(name, { 'r:link': link }), xml('p:extLst', {}, inside)];
  }
}
