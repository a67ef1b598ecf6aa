import { InputStopped, type MoreInput } from '#converter/module.ts';
import { waitAlive } from '#pravik/common/base/signOfLife.ts';

/** The rest of a print stream from a port: bytes, and at the end whether it is complete. */
export function moreFrom(port: MessagePort): MoreInput {
  const come: (Uint8Array | boolean)[] = [];
  let wake = (): void => undefined;
  port.onmessage = ({ data }: MessageEvent<Uint8Array | boolean>) => {
    come.push(data);
    wake();
  };
  return async () => {
    if (come.length === 0) {
      await waitAlive(
        new Promise<void>((resolve) => {
          wake = resolve;
        }),
      );
    }
    const next = come.shift()!;
    if (next === false) throw new InputStopped('the rest of the pages does not come');
    return next === true ? null : next;
  };
}
