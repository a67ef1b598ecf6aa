import type { Member } from './coEditingMember.ts';
import { enginesOf } from './ownEngines.ts';

const engineOf = enginesOf<typeof import('./coEditingMember.ts')>('coEditingMember.ts', (engine) =>
  engine.useFontPack(),
);

export const join = async (name: string, body: string): Promise<Member> =>
  new (await engineOf(name)).Member(name, body);

export const p = (text: string): string => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`;
export const body = p('one two three four five') + p('six seven eight nine') + p('ten eleven') + p('twelve');

export const bold = ({ commands }: Member): void => void commands.bold(true);
export const wrap = ({ document }: Member): void => void document.addControl('richText');
export const start = 'one two three four five/six seven eight nine/ten eleven/twelve';
