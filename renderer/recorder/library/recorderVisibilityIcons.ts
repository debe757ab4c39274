/*
 * Maps a visibility to its icon, normalizing the input first, so that callers can pass a value of
 * any type.
 */
import { Building2, Globe, Lock, type LucideIcon } from 'lucide-react';
import { normalizeRecordingVisibility } from '../recorderLabels';
import type { RecordingVisibility } from '../service/recorderRecords';

const icons: Readonly<Record<RecordingVisibility, LucideIcon>> = { private: Lock, company: Building2, anyone: Globe };

export const visibilityIconOf = (visibility: unknown): LucideIcon => icons[normalizeRecordingVisibility(visibility)];
