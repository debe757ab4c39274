import type { ReactNode } from 'react';

export interface RecorderChatCardProps {
  recordingId: number;
  url: string | null;
  title: string | null;
  durationLabel: string | null;
  note?: ReactNode;
  fallback?: ReactNode;
  onOpen: (url: string) => void;
}

export function RecorderChatCard({ fallback = null }: RecorderChatCardProps) {
  return fallback;
}
