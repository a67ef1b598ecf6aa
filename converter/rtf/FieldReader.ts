/*
 * Turns RTF field groups into runs of the current text flow. Fields being read form a stack: start
 * pushes one and notes where its runs begin, letters go to the instruction of the innermost, and
 * at the end of the group end replaces the runs shown since then by the written field. Indexes
 * differ, as their head is written when the result begins and just the end mark follows. Links
 * that cross paragraphs are closed and begun again by endParagraph, which has to be called while
 * the runs of the ending paragraph are still in the flow.
 */
import { fieldHead, fieldMark } from '../docx/newFields.ts';
import { xml } from '../xml/XmlElement.ts';
import { type Field, isIndex, isLink, ownFields, writtenField } from './fields.ts';
import { newFormField } from './formFields.ts';
import type { State } from './state.ts';
import type { TextFlow } from './TextFlow.ts';

/** The reader of the groups that fields stand in. */
interface Groups {
  readonly state: State;
  readonly flow: TextFlow;
  atEnd(end: () => void): void;
  endText(): void;
  startDestination(name: string): void;
  takeAside(take: (letters: string) => void): void;
  lookOf(text: State['text']): ReturnType<typeof xml> | undefined;
}

/** Reads fields, with what people fill into them. */
export class FieldReader {
  /** Those that are being read, each within the one before. */
  private readonly open: Field[] = [];

  constructor(private readonly groups: Groups) {}

  addLetters(added: string): void {
    const field = this.open.at(-1);
    if (field) field.instruction += added;
  }

  private start(): void {
    const { groups } = this;
    // Comes before the runs are counted, so that any run it adds stands in front of the field and
    // not in its result.
    groups.endText();
    const { flow } = groups;
    const { runs, paragraphs } = flow;
    const field: Field = { instruction: '', start: runs.length, paragraphs, flow, inner: [] };
    // Looked up before the push below, after which the innermost field would be this one. It is
    // set when the field stands in the instruction of another.
    const around = groups.state.destination === 'fldinst' ? this.open.at(-1) : undefined;
    this.open.push(field);
    groups.atEnd(() => {
      this.open.pop();
      this.end(field);
      // The finished field moves out of the text into the outer instruction, at the place reached
      // there: after "IF " that is 3. If the paragraph has changed, field.start no longer fits
      // these runs and they stay.
      if (around && groups.flow.paragraphs === field.paragraphs)
        around.inner.push({ at: around.instruction.length, runs: groups.flow.runs.splice(field.start) });
    });
  }

  private end(field: Field): void {
    this.groups.endText();
    const { runs, paragraphs, links } = this.groups.flow;
    // The head of an open field is already among the runs, perhaps paragraphs earlier, so nothing
    // is replaced here.
    if (field.isOpen) runs.push(fieldMark('end'));
    else if (paragraphs === field.paragraphs) runs.push(...writtenField(field, runs.splice(field.start), links));
  }

  /** The paragraph ends: a link that goes on into the next one is there in each. */
  endParagraph(): void {
    const { flow } = this.groups;
    const { runs, paragraphs, links } = flow;
    const link = this.open.at(-1);
    // A link begun in another flow or paragraph has a start that does not count in these runs.
    if (link?.flow !== flow || !isLink(link) || link.paragraphs !== paragraphs) return;
    const shown = runs.splice(link.start);
    if (shown.length) runs.push(...writtenField(link, shown, links));
    // Expects the next paragraph to begin without runs and with a number higher by one; otherwise
    // end would not find the rest of the link.
    Object.assign(link, { start: 0, paragraphs: paragraphs + 1 });
  }

  private onForm(name: string, value: number): boolean {
    // Without a form the word is not taken, and onWord passes that answer on.
    const form = this.groups.state.destination === 'formfield' ? this.open.at(-1)?.form : undefined;
    if (!form) return false;
    // These words bring letters, and ffl adds one entry each time it comes; the others carry their
    // meaning in the number.
    if (/^ff(name|deftext|format|helptext|stattext|entrymcr|exitmcr)$/.test(name))
      this.groups.takeAside((letters) => {
        form.texts[name] = letters;
      });
    else if (name === 'ffl') this.groups.takeAside((letters) => void form.entries.push(letters));
    else form.words[name] = value;
    return true;
  }

  onWord(name: string, value: number): boolean {
    const { groups } = this;
    const field = this.open.at(-1);
    if (name === 'field') this.start();
    else if (name === 'fldinst') groups.startDestination(name);
    else if (name === 'formfield' && field) {
      field.form = newFormField();
      groups.startDestination(name);
    } else if (name === 'fldlock') {
      if (field) field.isLocked = true;
    } else if (name === 'fldrslt') {
      // Takes the letters that follow out of the instruction and into the text.
      groups.state.destination = 'body';
      // What goes over several paragraphs begins in the first of them.
      if (!field || !isIndex(field)) return true;
      // Tells end to write the closing mark alone.
      field.isOpen = true;
      groups.flow.runs.push(...fieldHead(field.instruction.trim()));
    } else return this.onForm(name, value);
    return true;
  }

  /** A field that is one word. */
  addWord(name: string): boolean {
    const instruction = ownFields[name];
    if (instruction === undefined) return false;
    const { groups } = this;
    groups.endText();
    // The result shown is "1" for each of these fields, in the look of the text around it.
    const shown = xml('w:r', {}, groups.lookOf(groups.state.text), xml('w:t', {}, '1'));
    groups.flow.runs.push(xml('w:fldSimple', { 'w:instr': instruction }, shown));
    return true;
  }
}
