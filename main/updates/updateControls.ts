import type { UpdateState } from '../../common/updateState';

export interface UpdateControls {
  check(): void;
  restart(): boolean;
  getState(): UpdateState;
  subscribe(listener: (state: UpdateState) => void): () => void;
}

const idle: UpdateState = {
  phase: 'idle',
  policy: 'off',
  currentVersion: '0.0.0',
  channel: null,
  availableVersion: null,
  progress: null,
  error: null,
  held: false,
  lastCheckedAt: null,
  requiredVersion: null,
};

export const updateControls: UpdateControls = {
  check() {},
  restart: () => false,
  getState: () => idle,
  subscribe: () => () => {},
};
