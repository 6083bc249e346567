import { messageOf } from '../access/message-of';

/** A failure as an audit entry names it. */
export const errorDetail = (error: unknown) => ({ error: messageOf(error) });
