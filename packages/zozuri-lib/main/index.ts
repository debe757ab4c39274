/** Everything that the host may import from the meeting assistant. */

export { CALL_SIGNAL_CHANNELS, DEEPGRAM_AUDIO_CHANNEL } from '../../../common/zozuri/zozuriChannels';
export { createCallSignalAgentManager } from './agent/agentManager';
export { CALL_SIGNAL_HEALTH, CALL_SIGNAL_STATES, normalizeAgentUpdate, normalizeHealthEvent } from './agent/callSignal';
export { createDeepgramService } from './capture/createDeepgramService';
export { createHeadlessCaptureSession } from './capture/createHeadlessCaptureSession';
export { createZozuri } from './createZozuri';
export { createWhisperEngine } from './engines/createWhisperEngine';
export { createModelManager } from './models/createModelManager';
export { DEFAULT_MANIFEST_URL } from './models/modelManifest';
export { getTemplateMenuSections, isKnownTemplateId } from './notes/noteTemplates';
export { createZozuriMainWindowManager } from './windows/createZozuriMainWindowManager';
export { createZozuriPanelManager } from './windows/createZozuriPanelManager';
export { ZozuriEventBus } from './ZozuriEventBus';
export { DEFAULT_PROMPT_TEMPLATE_ID } from './zozuriSettings';
