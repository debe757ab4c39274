/** What a host uses of the meeting assistant. */

export { createCallSignalAgentManager } from './agent/agentManager';
export { createDeepgramService } from './capture/createDeepgramService';
export { createWhisperEngine } from './engines/createWhisperEngine';
export { createModelManager } from './models/createModelManager';
export { ZozuriEventBus } from './ZozuriEventBus';
