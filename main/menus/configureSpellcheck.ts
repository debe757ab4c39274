import type { Session } from 'electron';

export function configureSpellcheck(_session?: Session): void {}
