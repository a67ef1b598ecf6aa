import { loadDialog } from '../../component/loadPart.ts';
import type { SymbolTableDialog, SymbolTableOptions } from './SymbolTableDialog.ts';

interface Options extends Omit<SymbolTableOptions, 'handler' | 'type'> {
  /** One symbol only: the dialog goes with it. */
  isSingle?: boolean;
  insert(symbol: string, font?: string): void;
}

let open: SymbolTableDialog | null = null;

/** Opens the table of symbols. One that is there gets the keys. */
export async function showSymbols({ insert, isSingle, ...options }: Options): Promise<void> {
  const module = await loadDialog(() => import('./SymbolTableDialog.ts'));
  if (!module) return;
  if (open?.isVisible()) {
    open.takeKeys();
    return;
  }
  open = new module.SymbolTableDialog({
    ...options,
    ...(!isSingle && { type: 1 }),
    handler: (_dialog, result, { symbol, font }) => {
      if (result === 'ok' && symbol) insert(symbol, font);
    },
  });
  open.show();
}
