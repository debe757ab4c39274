export const formatRecorderAgo = (_time: string | null | undefined): string => '';
