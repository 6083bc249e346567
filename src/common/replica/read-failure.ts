/** Lists stay plain lists for those who only list: whoever must tell "none" from "not read" finds the reason here. */
import type { EnvelopeError, ResultEnvelope } from '@main/bridge/envelope';

export const readFailure = (read: ResultEnvelope<unknown> | undefined): EnvelopeError | null =>
  read && !read.success ? read.error : null;
