/** The records that the jukebox's client returns. The backend shares them. */
export type * from '@/common/rules/jukebox/jukebox-records';
