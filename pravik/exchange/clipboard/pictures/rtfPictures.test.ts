/*
 * Checks how pictures from RTF replace file addresses in HTML, and when the HTML must stay as it
 * is.
 */
import { expect, test } from 'vitest';
import { withPicturesOfRtf } from './rtfPictures.ts';

/**
 * The nested groups hold digits of their own, such as 0f, which must not get into the picture; the
 * older copy at the end must not count as a second one.
 */
const picture = (kind: string, digits: string): string =>
  String.raw`{\*\shppict{\pict{\*\picprop{\sp{\sn a}{\sv 1}}}\picw10` +
  `\\${kind}\\bliptag1{\\*\\blipuid 0f}` +
  `\n${digits}}}{\\nonshppict{\\pict\\wmetafile8 0100}}`;
const image = (name: string): string => `<img width=1 src="file:///C:/${name}">`;

// In the second case two tags name one file, so one picture suffices.
test.each([
  [
    'each picture of a file gets its own',
    `${image('a')}<img src="https://x/y.png">${image('b')}`,
    picture('pngblip', '0102\n03') + picture('jpegblip', 'ff'),
    '<img width=1 src="data:image/png;base64,AQID"><img src="https://x/y.png"><img width=1 src="data:image/jpeg;base64,/w==">',
  ],
  [
    'one that is shown twice comes once',
    image('a') + image('a'),
    picture('pngblip', '01'),
    '<img width=1 src="data:image/png;base64,AQ==">'.repeat(2),
  ],
  ['of a kind that no browser shows', image('a'), picture('emfblip', '01'), image('a')],
  ['nobody knows which is which', image('a') + image('b'), picture('pngblip', '01'), image('a') + image('b')],
])('%s', (_name, html, rtf, expected) => {
  expect(withPicturesOfRtf(html, () => `{\\rtf1 ${rtf}}`)).toBe(expected);
});
