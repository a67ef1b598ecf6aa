import { presentationFile } from '../lossless/fixtures.ts';
import type { SlideMember } from './coEditingSlides.ts';
import { enginesOf } from './ownEngines.ts';

export const engineOf = enginesOf<typeof import('./coEditingSlides.ts')>('coEditingSlides.ts', (engine) =>
  engine.useFontPack(),
);

export const joinSlides = async (name: string, file = presentationFile()): Promise<SlideMember> =>
  new (await engineOf(name)).SlideMember(name, file);
