// The presentation editor's application: the texts of slides are edited with the document editor's interface.

import { useEngine } from '../../documenteditor/main/app/engine.ts';
import { loadEngine } from './app/engine.ts';

useEngine(loadEngine);
await import('../../documenteditor/main/start.ts');
