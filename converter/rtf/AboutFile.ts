/*
 * Collects what an RTF file says about itself: the usual information, properties that people name
 * themselves, and document variables. The parser passes each control word to onWord, which opens a
 * destination or, inside one, sends the word on to onOwn or onInformation. Letters arrive later
 * through the callbacks given to takeAside and atEnd, so the fields fill up as groups end.
 * Therefore write and variables belong after the reading.
 */
import type { TargetPackage } from '../package/TargetPackage.ts';
import {
  addNewInformation,
  addOwnProperties,
  type Information,
  type OwnProperty,
} from '../properties/newInformation.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { State } from './state.ts';
import { informationWords } from './words.ts';

/** The reader of the groups in which a file speaks of itself. */
interface Groups {
  readonly state: State;
  atEnd(end: () => void): void;
  startDestination(name: string): void;
  takeAside(take: (letters: string) => void): void;
}

/** What the values are that people name themselves: whole numbers, others, and yes or no. */
const ownTypes: Readonly<Record<number, OwnProperty['type']>> = { 3: 'i4', 5: 'r8', 11: 'bool' };

/** What a file says about itself. */
export class AboutFile {
  private readonly information: Information = {};
  private readonly own: OwnProperty[] = [];
  /** What fields and macros keep: names and values by turns. */
  private readonly variableParts: string[] = [];
  /** The parts of a time. */
  private time: Record<string, number> = {};

  constructor(private readonly groups: Groups) {}

  onWord(name: string, value: number): boolean {
    const { groups } = this;
    if (name === 'info' || name === 'userprops' || name === 'docvar') {
      groups.startDestination(name);
      return true;
    }
    const { destination } = groups.state;
    // Inside these two destinations each word counts as handled, even one that changes nothing.
    // Elsewhere false leaves the word to others.
    if (destination === 'userprops') this.onOwn(name, value);
    else if (destination === 'info') this.onInformation(name, value);
    else return false;
    return true;
  }

  /**
   * Empty parts have to be added too, or names and values would swap their turns.
   */
  addVariable(part: string): void {
    this.variableParts.push(part);
  }

  variables(): XmlElement | undefined {
    // Even places hold names. From "a", "1", "", "2", "b" come a with 1 and b with an empty value;
    // the pair without a name is dropped.
    const all = this.variableParts.flatMap((name, at, parts) =>
      at % 2 === 0 && name ? xml('w:docVar', { 'w:name': name, 'w:val': parts[at + 1] ?? '' }) : [],
    );
    return all.length > 0 ? xml('w:docVars', {}, all) : undefined;
  }

  private onOwn(name: string, value: number): void {
    if (name === 'propname')
      this.groups.takeAside((letters) => void this.own.push({ name: letters, type: 'lpwstr', value: '' }));
    else if (name === 'proptype') {
      // Type and value each replace the last property with a fuller copy, and do nothing when no
      // name came before.
      const last = this.own.pop();
      if (last) this.own.push({ ...last, type: ownTypes[value] ?? 'lpwstr' });
    } else if (name === 'staticval')
      this.groups.takeAside((letters) => {
        const last = this.own.pop();
        // The type must be known by now, as it decides how the letters are read: "0" becomes
        // "false" and "1" becomes "true" for a flag, but both stay as they are for a number.
        const isFlag = last?.type === 'bool';
        if (last) this.own.push({ ...last, value: isFlag ? String(letters.trim() !== '0') : letters });
      });
  }

  private onInformation(name: string, value: number): void {
    const key = informationWords[name];
    if (key)
      this.groups.takeAside((letters) => {
        this.information[key] = letters;
      });
    else if (name === 'creatim' || name === 'revtim') {
      // Starts empty, so that a part which this time lacks is not taken from the one before.
      this.time = {};
      this.groups.atEnd(() => {
        const { yr, mo, dy, hr = 0, min = 0 } = this.time;
        // Months count from 0 here. Year 2024, month 5, day 6, 7:08 gives 2024-05-06T07:08:00Z.
        // Without a year the date is NaN, and the check below keeps toISOString from throwing.
        const date = new Date(Date.UTC(yr ?? Number.NaN, (mo ?? 1) - 1, dy ?? 1, hr, min));
        if (yr && yr < 10_000 && date.getTime())
          this.information[name === 'creatim' ? 'created' : 'modified'] = `${date.toISOString().slice(0, 19)}Z`;
      });
    } else this.time[name] = value;
  }

  write(target: TargetPackage): void {
    addNewInformation(target, this.information);
    addOwnProperties(target, this.own);
  }
}
