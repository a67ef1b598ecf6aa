/*
 * Carries the bullet of a drawing paragraph to JSON and back as four parts that don't depend on
 * each other: colour, size, typeface and kind. The record of each part starts out with its "none"
 * type, and the type words go through a codec that falls back on "none" as well, so a part that
 * can't be understood ends as no setting. The words for automatic numbering are not listed by hand
 * but derived from the exported constants when the module loads.
 */
import * as kinds from '../../../common/base/codes/bullets.ts';
import { CBuBlip, CBulletColor, CBulletSize, CBulletTypeface } from '../../../common/format/bullets/bulletParts.ts';
import { CBullet } from '../../../common/format/bullets/CBullet.ts';
import { CBulletType } from '../../../common/format/bullets/CBulletType.ts';
import { type Codec, node, number, rowsOf, text, words } from '../base/node.ts';
import { colorNode } from './colors.ts';
import { fillNode } from './fills.ts';

/** What is outside of the table counts as nothing, both ways. */
const orNone = (table: Readonly<Record<string, number>>): Codec<number> => {
  // The table needs an entry called none: reading takes its number as the fallback, while writing
  // falls back on the word itself.
  const codec = words(table);
  return {
    write: (value, writer) => codec.write(value, writer) ?? 'none',
    read: (json, reader) => codec.read(json, reader) ?? table['none'],
  };
};

/** The schemes of numbers, by the words that files have for them. */
const prefix = 'numbering_presentationnumfrmt_';
/**
 * Built from the names of the constants, so renaming one changes the word in the JSON. A name that
 * ends in AbcDef after the prefix gets the word "abcDef" with the value of that constant.
 */
const schemes = words(
  Object.fromEntries(
    Object.entries(kinds).flatMap(([name, value]) => {
      // The cut is made before the prefix is checked, so for other exports this is a meaningless
      // rest; it is used only once startsWith has held.
      const word = name.slice(prefix.length);
      // The None code and those numbered above it get no word, so this codec has no entry for
      // them.
      return name.startsWith(prefix) && value < kinds.numbering_presentationnumfrmt_None
        ? [[word[0]!.toLowerCase() + word.slice(1), value]]
        : [];
    }),
  ),
);

/**
 * Several fields are named differently from their JSON keys: color is held in UniColor, char in
 * Char, autoNumType in AutoNumType and buBlip in Blip.
 */
const color = rowsOf<CBulletColor>();
const size = rowsOf<CBulletSize>();
const typeface = rowsOf<CBulletTypeface>();
const type = rowsOf<CBulletType>();
/**
 * The picture of a bullet is held as a fill, so fillNode converts it, one level down under "blip".
 */
const picture = rowsOf<CBuBlip>();
const bullet = rowsOf<CBullet>();

/** What stands in front of a paragraph of drawing text. */
export const bulletNode = node(
  () => new CBullet(),
  [
    bullet(
      'bulletColor',
      'bulletColor',
      node(
        () => new CBulletColor(kinds.BULLET_TYPE_COLOR_NONE),
        [
          color(
            'type',
            'type',
            orNone({
              none: kinds.BULLET_TYPE_COLOR_NONE,
              clrtx: kinds.BULLET_TYPE_COLOR_CLRTX,
              clr: kinds.BULLET_TYPE_COLOR_CLR,
            }),
          ),
          color('color', 'UniColor', colorNode),
        ],
      ),
    ),
    bullet(
      'bulletSize',
      'bulletSize',
      node(
        () => Object.assign(new CBulletSize(), { type: kinds.BULLET_TYPE_SIZE_NONE }),
        [
          size(
            'type',
            'type',
            orNone({
              none: kinds.BULLET_TYPE_SIZE_NONE,
              tx: kinds.BULLET_TYPE_SIZE_TX,
              pct: kinds.BULLET_TYPE_SIZE_PCT,
              pts: kinds.BULLET_TYPE_SIZE_PTS,
            }),
          ),
          size('val', 'val', number),
        ],
      ),
    ),
    bullet(
      'bulletTypeface',
      'bulletTypeface',
      node(
        () => Object.assign(new CBulletTypeface(), { type: kinds.BULLET_TYPE_TYPEFACE_NONE }),
        [
          typeface(
            'type',
            'type',
            orNone({
              none: kinds.BULLET_TYPE_TYPEFACE_NONE,
              tx: kinds.BULLET_TYPE_TYPEFACE_TX,
              bufont: kinds.BULLET_TYPE_TYPEFACE_BUFONT,
            }),
          ),
          typeface('typeface', 'typeface', text),
        ],
      ),
    ),
    bullet(
      'bulletType',
      'bulletType',
      node(
        () => Object.assign(new CBulletType(), { type: kinds.BULLET_TYPE_BULLET_NONE }),
        [
          type(
            'type',
            'type',
            orNone({
              none: kinds.BULLET_TYPE_BULLET_NONE,
              char: kinds.BULLET_TYPE_BULLET_CHAR,
              autonum: kinds.BULLET_TYPE_BULLET_AUTONUM,
              blip: kinds.BULLET_TYPE_BULLET_BLIP,
            }),
          ),
          type('char', 'Char', text),
          type('autoNumType', 'AutoNumType', schemes),
          type('startAt', 'startAt', number),
          type(
            'buBlip',
            'Blip',
            node(() => new CBuBlip(), [picture('blip', 'blip', fillNode)]),
          ),
        ],
      ),
    ),
  ],
);
