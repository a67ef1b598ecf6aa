import { textImportApi } from '#pravik/common/api/textImportApi.ts';
import { Base64 } from '#pravik/common/base/codecs/Base64.ts';
import { cultureOfTag, setCurrentCultureInfo } from '#pravik/common/numbers/culture.ts';
import { loadPart } from '../component/loadPart.ts';
import { Gateway } from '../core/Gateway.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { readCulture } from './culture.ts';

/** A file of plain text, of which the viewer wants to know how it is read. */
interface TextQuestion {
  title: string;
  type: 'CSV' | 'TXT';
  codePage: number;
  /** The first bytes, in Base64. */
  preview: string;
}

interface ServiceCommand {
  type?: string;
  data?: TextQuestion;
}

/** Counts the questions: a dialog may come when nobody wants its answer any more. */
let latest = 0;

function drop(): void {
  latest++;
  // The person may be in another one over the first.
  NotificationCenter.trigger('window:close', true);
}

/** Asks the person, who has no document yet. The options go to the viewer, or null if the text isn't wanted. */
async function ask({ title, type, codePage, preview }: TextQuestion): Promise<void> {
  const own = ++latest;
  const module = await loadPart(() => import('../view/import/OpenDialog.ts'));
  if (latest !== own) return;
  if (!module) {
    Gateway.internalMessage('text:chosen', null);
    return;
  }
  document.getElementById('loading-mask')?.classList.add('behind-windows');
  const { region, decimal, group } = readCulture();
  const culture = region ?? cultureOfTag(new URLSearchParams(location.search).get('lang') ?? '') ?? 0;
  setCurrentCultureInfo(culture, decimal, group);
  new module.OpenDialog({
    type,
    title,
    api: textImportApi,
    settings: { codePage, culture, decimal, group },
    preview: Base64.decode(preview),
    handler: (options) => Gateway.internalMessage('text:chosen', options),
  }).show();
}

/** Answers the viewer before there is a document. */
export function answerTextQuestions(): void {
  Gateway.on('internalcommand', (command?: ServiceCommand) => {
    if (command?.type === 'text:choose' && command.data) void ask(command.data);
    if (command?.type === 'text:drop') drop();
  });
}
