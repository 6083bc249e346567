/** Tells the reads that a watch keeps current from all others. */
import type { Query } from '@tanstack/react-query';

/** The `meta` of a read that a watch keeps current. */
export const WATCHED = { isWatched: true };

export const isWatched = ({ meta }: Pick<Query, 'meta'>): boolean => meta?.isWatched === true;
