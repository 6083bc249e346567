/** Error responses of the REST API, in the shape that the desk reads: a message (text or list) and sometimes a code. */

export interface RefusalBody {
  message: string | string[];
  code?: string;
  [detail: string]: unknown;
}

export class Refusal extends Error {
  readonly status: number;
  readonly body: RefusalBody;

  constructor(status: number, message: string | string[], details: Record<string, unknown> = {}) {
    super(Array.isArray(message) ? message.join(', ') : message);
    this.name = 'Refusal';
    this.status = status;
    this.body = { message, ...details };
  }
}

export const unauthorized = (details?: Record<string, unknown>) => new Refusal(401, 'Unauthorized', details);

export const notFound = (what: string, id: string) => new Refusal(404, `${what} ${id} no existe en este gimnasio`);
