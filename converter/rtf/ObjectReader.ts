import { fieldHead, fieldMark, fieldRuns } from '../docx/newFields.ts';
import { newObject } from '../docx/newObject.ts';
import { inlinePicture } from '../docx/newPicture.ts';
import type { FoundPictures } from '../package/foreignFile.ts';
import { standInPicture } from '../pictures/standInPicture.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { EmbeddedData } from './EmbeddedData.ts';
import { readLink, readObject } from './objects.ts';
import type { TextFlow } from './TextFlow.ts';

/** Of the pictures that stand for texts. */
const pointsOfLetter = 5.5;
const pointsOfLine = 20;
const mostLines = 30;

/** What another program made, while its group is being read. */
interface OpenObject {
  readonly data: EmbeddedData;
  /** What is seen of it. */
  result: readonly XmlElement[];
}

/** All letters of some runs or blocks. */
const textOf = (elements: readonly XmlElement[]): string =>
  elements.map(({ name, text, children }) => (name === 'w:t' ? text : textOf(children))).join('');

/** The run that shows a drawing, whatever stands around it. */
function drawnRun(runs: readonly XmlElement[]): XmlElement | undefined {
  for (const run of runs) {
    const found = run.child('w:drawing') ? run : drawnRun(run.children);
    if (found) return found;
  }
  return undefined;
}

/** The reader of the groups that hold objects. */
interface Groups {
  readonly flow: TextFlow;
  readonly depth: number;
  readonly pictures: FoundPictures;
  atEnd(end: () => void): void;
  endText(): void;
  takeText(end: (blocks: XmlElement[]) => void): void;
  nextDrawing(): number;
}

/** Reads what other programs made. */
export class ObjectReader {
  /** Those that are being read, each within the one before. */
  private readonly open: OpenObject[] = [];

  constructor(private readonly groups: Groups) {}

  /** The bytes of the one that is being read. */
  get data(): EmbeddedData | null {
    return this.open.at(-1)?.data ?? null;
  }

  /** Reads what is seen of it. */
  startResult(): void {
    const object = this.open.at(-1)!;
    this.groups.takeText((blocks) => {
      object.result = blocks;
    });
  }

  /** What another program made, with the picture by which it is seen. */
  start(): void {
    const { groups } = this;
    groups.endText();
    const { flow } = groups;
    const start = flow.runs.length;
    const object: OpenObject = { data: new EmbeddedData(), result: [] };
    this.open.push(object);
    groups.atEnd(() => {
      groups.endText();
      this.open.pop();
      const bytes = object.data.getBytes();
      const [first] = object.result;
      // What is seen of it stands in the line, unless it has several paragraphs.
      const isLine = object.result.length < 2 && first?.name !== 'w:tbl';
      const inside = isLine ? object.result : [];
      flow.runs.push(...inside.flatMap(({ children }) => children.filter(({ name }) => name !== 'w:pPr')));
      const blocks = isLine ? [] : object.result;
      const shown = flow.runs.slice(start);
      const link = readLink(bytes);
      const drawn = drawnRun(shown) ?? drawnRun(blocks);
      if (link && !drawn) {
        const [file, place] = [link.file, link.place].map((name) => name.replaceAll('\\', '\\\\').replaceAll('"', ''));
        const instruction = `LINK ${link.program} "${file}" "${place}" \\a \\t`;
        if (isLine) flow.runs.splice(start, shown.length, ...fieldRuns(instruction, shown));
        else {
          flow.runs.push(...fieldHead(instruction));
          flow.addBlocks(blocks, groups.depth);
          flow.runs.push(fieldMark('end'));
        }
        return;
      }
      const found = readObject(bytes);
      const run = found && (drawn ?? this.drawText(isLine ? [textOf(shown)] : blocks.map((block) => textOf([block]))));
      if (!run) {
        if (blocks.length > 0) flow.addBlocks(blocks, groups.depth);
        return;
      }
      if (run !== drawnRun(shown)) flow.runs.splice(start, flow.runs.length - start, run);
      run.children = run.children.map((child) =>
        child.name === 'w:drawing' ? (newObject(child, found, groups.nextDrawing(), flow.links) ?? child) : child,
      );
    });
  }

  /** Shows an object that was a text by a picture of that text. */
  private drawText(lines: readonly string[]): XmlElement | undefined {
    if (!lines.some(Boolean)) return undefined;
    const longest = lines.reduce((most, line) => Math.max(most, line.length), 0);
    const width = Math.min(longest * pointsOfLetter + 8, 450);
    const height = Math.min(lines.length, mostLines) * pointsOfLine;
    const { groups } = this;
    const { links } = groups.flow;
    const name = groups.pictures.add(
      standInPicture(
        lines.slice(0, mostLines).map((line) => [line]),
        width,
        height,
      ),
    );
    return name
      ? xml('w:r', {}, inlinePicture(links.picture(name), groups.nextDrawing(), width * 20, height * 20))
      : undefined;
  }
}
