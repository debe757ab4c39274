import type { UpdateState } from '../../common/updateState';

export interface UpdateControls {
  check(): void;
  restart(): boolean;
  getState(): UpdateState;
  subscribe(listener: (state: UpdateState) => void): () => void;
}

const idle: UpdateState = { phase: 'idle', held: false };

export const updateControls: UpdateControls = {
  check() {},
  restart: () => false,
  getState: () => idle,
  subscribe: () => () => {},
};
