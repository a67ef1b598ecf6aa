import { presentationFile } from '../lossless/fixtures.ts';
import type { SlideMember } from './coEditingSlides.ts';
import { enginesOf } from './ownEngines.ts';

export const engineOf = enginesOf<typeof import('./coEditingSlides.ts')>('coEditingSlides.ts', (engine) =>
  engine.useFontPack(),
);

export const joinSlides = async (name: string, file = presentationFile()): Promise<SlideMember> =>
  new (await engineOf(name)).SlideMember(name, file);

/** Two have the same slides, and the first one has added a diagram, of which the other has not heard yet. */
export async function joinWithDiagram(layout = 'Basic_Process'): Promise<[SlideMember, SlideMember]> {
  const [a, b] = [await joinSlides('a'), await joinSlides('b')];
  const { createDiagram } = await engineOf('a');
  const frame = { x: 10, y: 10, width: 100, height: 60 };
  a.document.AddNewDrawing(() => createDiagram(layout, frame)!, frame.width, frame.height);
  return [a, b];
}
