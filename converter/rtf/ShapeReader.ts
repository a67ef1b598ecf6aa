import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { colorOf, drawShape, newShape, type Shape } from './shapes.ts';
import type { State } from './state.ts';

/** The reader of the groups that describe shapes. */
interface Groups {
  readonly state: State;
  startDestination(name: string, end?: () => void): void;
  /** Reads a text of its own, which ends with the group. */
  takeText(end: (blocks: XmlElement[]) => void): void;
  addElement(element: XmlElement): void;
  describePicture(description: string | undefined, link: string | undefined): void;
}

/** Reads shapes, and the paper behind all pages, which is one of them. */
export class ShapeReader {
  /** Those that are being read, each within the one before. */
  private readonly open: Shape[] = [];
  private setting = { name: '', value: '' };
  private isGround = false;
  /** The colour of the paper, where it is not white. */
  ground: string | undefined;

  constructor(private readonly groups: Groups) {}

  get last(): Shape | undefined {
    return this.open.at(-1);
  }

  private start(): void {
    const { groups } = this;
    const shape = newShape();
    const isMember = groups.state.destination === 'shape';
    this.open.push(shape);
    groups.startDestination('shape', () => {
      this.open.pop();
      if (this.isGround) {
        const color = colorOf(shape, 'fillColor');
        if (color !== 'ffffff') this.ground ??= color?.toUpperCase();
        return;
      }
      const drawn = drawShape(shape, isMember);
      if (drawn && isMember) this.last?.members.push(drawn);
      else if (drawn) groups.addElement(xml('w:pict', {}, drawn));
    });
  }

  /** What is said of a picture in the text as of a shape, before its bytes. */
  private startPicture(): void {
    const shape = newShape();
    this.open.push(shape);
    this.groups.startDestination('shape', () => {
      this.open.pop();
      this.groups.describePicture(shape.settings.get('wzDescription'), shape.settings.get('pihlShape'));
    });
  }

  onWord(name: string, value: number): boolean {
    const { groups, last: shape } = this;
    if (name === 'shp' || name === 'shpgrp' || name === 'do') this.start();
    else if (name === 'picprop') this.startPicture();
    else if (name === 'background') {
      this.isGround = true;
      groups.startDestination(name, () => {
        this.isGround = false;
      });
    } else if (name === 'hlfr' || name === 'hlloc') groups.startDestination('skip');
    // The address of a link is the value of its setting.
    else if (groups.state.destination === 'sv' && /^hl(src)?$/.test(name)) return true;
    else if (groups.state.destination !== 'shape' || !shape) return false;
    else if (name === 'sn') {
      this.setting = { name: '', value: '' };
      groups.startDestination(name);
    } else if (name === 'sv') {
      groups.startDestination(name, () => {
        shape.settings.set(this.setting.name.trim(), this.setting.value.trim());
      });
    } else if (name === 'shptxt' || name === 'dptxbxtext')
      groups.takeText((blocks) => {
        shape.text = blocks;
      });
    else if (/^dppt[xy]$/.test(name)) shape.look[shape.look[name] === undefined ? name : `${name}2`] = value;
    else if (
      /^(shp(left|top|right|bottom|wrk?|b[xy]\w+|fblwtxt|z|lid)|dp[xy](size)?)$/.test(name) ||
      /^dp(line|txbx|rect|roundr|ellipse|linehollow|linew|lineco[rgb]|fillfgc[rgb]|fillpat)$/.test(name)
    )
      shape.look[name] = value;
    else return false;
    return true;
  }

  /** Takes letters of the name or the value of a setting. */
  addLetters(added: string): void {
    this.setting[this.groups.state.destination === 'sn' ? 'name' : 'value'] += added;
  }
}
