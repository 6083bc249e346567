/** The USB fingerprint reader with its daemon. */
import { createHash, randomUUID } from 'node:crypto';
import { createServer } from 'node:http';
import { sendJson } from '../core/http';
import { listenOnLoopback, type LoopbackListener } from './loopback';

/**
 * Change it through `set`, which also fails a waiting enrolment and reports the change. A direct
 * write to a field skips both.
 */
export interface ReaderState {
  /** The daemon answers. */
  running: boolean;
  /** The reader is plugged in. */
  connected: boolean;
  /** For the demo: somebody touches the reader this long after each request to. With null, only `touch` does. */
  touchesAfterMs: number | null;
}

/**
 * An enrolment leaves `WAITING_FINGER` once, for one of the other three states, and stays as it
 * ended until the next start replaces it.
 */
interface Enrollment {
  sessionId: string;
  state: 'WAITING_FINGER' | 'COMPLETE' | 'ERROR' | 'CANCELLED';
  message: string;
  captureCount: number;
  finger?: string;
  error?: string;
}

const TOUCHES = 3;
const NO_READER = 'Lector no conectado';

/** The template of a named finger ("ana-right-index"). The same finger always gives the same one. */
export const templateOf = (finger: string): string =>
  createHash('sha512').update(finger).digest('base64').repeat(4).replaceAll('=', 'A');

export class SimulatedReader {
  readonly state: ReaderState = { running: true, connected: true, touchesAfterMs: null };
  /** "GET /status" and so on, in order. */
  readonly requests: string[] = [];
  /**
   * Null until the first enrolment starts. A finished one is kept, so that later status calls can
   * still read its result.
   */
  enrollment: Enrollment | null = null;
  /**
   * Set by `start`, which has to finish before `realPort` or `close` is used.
   */
  #listener!: LoopbackListener;
  /**
   * Resolves the promise that a capture request is waiting on. Being non-null is what marks a
   * capture as waiting.
   */
  #captured: ((finger: string) => void) | null = null;
  /**
   * Shared by enrolments and captures, so planning a touch cancels the one planned before.
   */
  #timer: NodeJS.Timeout | undefined;
  readonly #changed: () => void;

  constructor(changed: () => void) {
    this.#changed = changed;
  }

  get realPort(): number {
    return this.#listener.port;
  }

  /** An enrolment or a capture is waiting for a finger. */
  get isWaiting(): boolean {
    return this.enrollment?.state === 'WAITING_FINGER' || this.#captured !== null;
  }

  async start(): Promise<void> {
    const server = createServer(async (request, response) => {
      const call = `${request.method} ${request.url}`;
      this.requests.push(call);
      // No route reads a body, so whatever was sent is discarded.
      request.resume();
      // A client that hangs up while waiting frees the reader here. Without this `isWaiting` would
      // stay true and every later enrolment would get a 409.
      if (call === 'GET /capture') response.on('close', () => (this.#captured = null));
      const [status, body] = await this.#answer(call);
      sendJson(response, status, JSON.stringify(body));
    });
    this.#listener = await listenOnLoopback(server, '127.0.0.1');
  }

  set(changes: Partial<ReaderState>): void {
    // Comes first, because the two checks below look at the new state.
    Object.assign(this.state, changes);
    if (!this.state.running) this.#listener.dropConnections();
    if (!this.state.connected || !this.state.running) this.#fail(NO_READER);
    this.#changed();
  }

  /** One touch. An enrolment takes three of the same finger. */
  touch(finger: string): void {
    // A capture and an enrolment don't wait together: starting a capture fails the enrolment, and
    // an enrolment is refused while a capture waits. So one touch serves one of them.
    this.#captured?.(finger);
    const { enrollment } = this;
    if (enrollment?.state !== 'WAITING_FINGER') return;
    // The first touch decides the finger. A different one later ends the whole enrolment, not just
    // that touch.
    if ((enrollment.finger ??= finger) !== finger) return this.#fail('Las capturas no son del mismo dedo');
    // The count goes 0, 1, 2, 3, and the third touch completes the enrolment without planning
    // another.
    if (++enrollment.captureCount === TOUCHES) {
      Object.assign(enrollment, { state: 'COMPLETE', message: 'Huella capturada' });
      return;
    }
    enrollment.message = 'Levante el dedo y vuelva a colocarlo';
    // Plans the same finger again, so touches that come by themselves complete the enrolment. With
    // `touchesAfterMs` at 500 that takes about 1500 ms from the start.
    this.#awaitTouch(finger);
  }

  close(): Promise<void> {
    clearTimeout(this.#timer);
    return this.#listener.close();
  }

  #awaitTouch(finger: string): void {
    clearTimeout(this.#timer);
    const { touchesAfterMs } = this.state;
    // `unref` lets the process end although a touch is still planned.
    if (touchesAfterMs !== null) this.#timer = setTimeout(() => this.touch(finger), touchesAfterMs).unref();
  }

  #fail(error: string): void {
    // An enrolment that has already ended keeps its state, so unplugging the reader doesn't spoil
    // a completed one.
    if (this.enrollment?.state === 'WAITING_FINGER')
      Object.assign(this.enrollment, { state: 'ERROR', message: error, error });
  }

  /**
   * Gives the HTTP status and the body. A missing reader is still a 200, with `success: false`;
   * only a start during another capture (409) and an unknown call (404) differ.
   */
  async #answer(call: string): Promise<[number, object]> {
    const { connected } = this.state;
    switch (call) {
      case 'GET /health':
        return [200, { success: true }];
      case 'GET /status':
        return [
          200,
          {
            success: true,
            status: { device_connected: connected, busy: this.isWaiting, last_error: connected ? null : NO_READER },
          },
        ];
      case 'GET /capture': {
        if (!connected) return [200, { success: false, error: NO_READER }];
        // Reading the reader closes it for whoever was using it.
        this.#fail('El lector se cerró durante la captura');
        // A random name yields a template that belongs to no enrolled finger. To present a known
        // one, leave `touchesAfterMs` null and call `touch`.
        this.#awaitTouch(randomUUID());
        // The function given to the promise runs at once, so the resolver is in place before even
        // a touch planned 0 ms ahead can arrive.
        const finger = await new Promise<string>((resolve) => (this.#captured = resolve));
        this.#captured = null;
        return [200, { success: true, quality: 86, fingerprint: templateOf(finger) }];
      }
      case 'POST /enroll/start': {
        if (this.isWaiting) return [409, { success: false, error: 'Ya hay una captura en curso' }];
        if (!connected) return [200, { success: false, error: NO_READER }];
        const sessionId = randomUUID();
        this.enrollment = {
          sessionId,
          state: 'WAITING_FINGER',
          message: 'Coloque el dedo en el lector',
          captureCount: 0,
        };
        // The session's id doubles as the finger's name: the three planned touches agree with each
        // other, and each session gets a template of its own.
        this.#awaitTouch(sessionId);
        return [200, { success: true, sessionId }];
      }
      case 'GET /enroll/status': {
        const idle = { sessionId: null, state: 'IDLE', message: '', captureCount: 0, finger: undefined };
        // Takes `finger` out of what is sent; it only serves to make the template.
        const { finger, ...progress } = this.enrollment ?? idle;
        const result = progress.state === 'COMPLETE' && { template: templateOf(finger!), quality: 91 };
        // It counts the touch that it is waiting for.
        const waiting = progress.state === 'WAITING_FINGER' && {
          state: progress.captureCount > 0 ? 'LIFT_FINGER' : progress.state,
          captureCount: progress.captureCount + 1,
        };
        // The order of the spreads matters, since `waiting` overrides the stored state and count.
        // After one touch the stored `WAITING_FINGER` with 1 is sent as `LIFT_FINGER` with 2. A
        // `false` adds nothing.
        return [200, { success: true, ...progress, ...waiting, totalCaptures: TOUCHES, ...result }];
      }
      case 'POST /enroll/cancel':
        if (this.enrollment?.state !== 'WAITING_FINGER')
          return [200, { success: false, error: 'No hay una captura en curso' }];
        // A touch may still be planned, but `touch` ignores it once the enrolment no longer waits.
        Object.assign(this.enrollment, { state: 'CANCELLED', message: 'Captura cancelada' });
        return [200, { success: true }];
      default:
        return [404, { success: false, error: 'Not found' }];
    }
  }
}
