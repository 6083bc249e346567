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

/** The desk shows the message as it is; the record is named for the log. */
export const notFound = (table: string, id: string) =>
  new Refusal(404, 'Este registro ya no existe en el gimnasio: es posible que alguien lo haya eliminado.', {
    table,
    id,
  });
