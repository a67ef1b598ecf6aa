import { CommandType } from '../../common/base/codes/printCommands.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';

/** Something of a page that was blacked out. */
export interface AppliedRedact {
  readonly pageId: string;
  readonly redactId: string;
  /** Four corners for each place, each as x and y in points. */
  readonly quads: readonly number[];
  /** What is seen there instead: a colour, as red, green and blue. */
  readonly binary: Uint8Array;
}

const hasRenderData = 1;
const numbersOfQuad = 8;

/** Writes a length, counted from the start of its own field, over the place that was kept for it. */
function closeLength(memory: CMemory, start: number): void {
  const end = memory.GetCurPosition();
  memory.Seek(start);
  memory.WriteLong(end - start);
  memory.Seek(end);
}

/** Writes what was blacked out on a page. */
export function writePageRedactsInfo(
  memory: CMemory,
  page: { GetId(): string },
  applied: readonly AppliedRedact[],
): void {
  memory.WriteByte(CommandType.ctRedact);
  const start = memory.GetCurPosition();
  memory.WriteLong(0);
  const own = applied.filter(({ pageId }) => pageId === page.GetId());
  memory.WriteLong(own.length);
  for (const { redactId, quads, binary } of own) {
    memory.WriteString(redactId);
    memory.WriteLong(quads.length / numbersOfQuad);
    for (const value of quads) memory.WriteDouble(value);
    memory.WriteLong(hasRenderData);
    const renderStart = memory.GetCurPosition();
    memory.WriteLong(0);
    memory.WriteBuffer(binary);
    closeLength(memory, renderStart);
  }
  closeLength(memory, start);
}
