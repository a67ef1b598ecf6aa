// The script of the page in which functions of a workbook run, and of the worker that this page starts: both are given the
// same text. The page only hands on the line to the editor. The worker keeps the functions.
import { lifeSign } from '../../common/base/signOfLife.ts';
import type { SandboxAnswer, SandboxQuestion } from './sandboxMessages.ts';

type Script = (...args: unknown[]) => unknown;
/** What there is in a worker. */
interface WorkerScope {
  importScripts(address: string): void;
  onmessage: (event: MessageEvent) => void;
}

const comments = /\/\*[\s\S]*?\*\/|\/\/.*/g;

/** The names of a function's parameters; the last one may begin with "...". */
function parametersOf(script: Script): string[] {
  const text = Function.prototype.toString.call(script).replace(comments, '');
  const list = /^(?:async\s+)?(?:function\b[^(]*\(([^)]*)\)|\(([^)]*)\)\s*=>|([\w$]+)\s*=>)/.exec(text);
  const names = (list?.[1] ?? list?.[2] ?? list?.[3] ?? '').split(',');
  return names.map((name) => name.replace(/=[\s\S]*/, '').trim()).filter(Boolean);
}

function startWorker(scope: WorkerScope): void {
  const functions = new Map<string, Script>();
  let added: { name: string; parameters: string[] }[] = [];
  const Api = {
    AddCustomFunction(script: unknown): void {
      if (typeof script !== 'function' || !script.name) return;
      const name = script.name.toUpperCase();
      functions.set(name, script as Script);
      added.push({ name, parameters: parametersOf(script as Script) });
    },
  };
  Object.assign(scope, { Api });

  const answer = async (question: SandboxQuestion): Promise<SandboxAnswer> => {
    try {
      if ('script' in question) {
        added = [];
        // Some browsers load no object's address where a page has no origin.
        scope.importScripts(`data:text/javascript;charset=utf-8,${encodeURIComponent(question.script)}`);
        return { id: question.id, added };
      }
      return { id: question.id, value: await functions.get(question.name)?.(...question.args) };
    } catch {
      return { id: question.id, hasFailed: true };
    }
  };

  scope.onmessage = ({ ports: [port] }) => {
    port!.onmessage = async ({ data }: MessageEvent<SandboxQuestion>) => {
      const found = await answer(data);
      try {
        port!.postMessage(found);
      } catch {
        // What can't be sent is no value of a cell.
        port!.postMessage({ id: data.id, hasFailed: true } satisfies SandboxAnswer);
      }
    };
    port!.postMessage(lifeSign);
  };
}

if (typeof document === 'undefined') startWorker(globalThis as unknown as WorkerScope);
else {
  const own = document.currentScript?.textContent ?? '';
  addEventListener('message', ({ ports }) => {
    const worker = new Worker(URL.createObjectURL(new Blob([own], { type: 'text/javascript' })));
    worker.postMessage(null, [...ports]);
  });
}
