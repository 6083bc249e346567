/** Collects a ticket as the bytes that the receipt printer understands (ESC/POS). */
import { displayWidth, encodeCp437, singleLineText, TICKET_COLUMNS, twoColumns, wrapWords } from './printer-text';

const LF = 0x0a;

const ESC_POS_COMMANDS = {
  INIT: [0x1b, 0x40],
  SELECT_CODEPAGE_437: [0x1b, 0x74, 0x00],
  ALIGN_LEFT: [0x1b, 0x61, 0x00],
  ALIGN_CENTER: [0x1b, 0x61, 0x01],
  BOLD_ON: [0x1b, 0x45, 0x01],
  BOLD_OFF: [0x1b, 0x45, 0x00],
  DOUBLE_HEIGHT: [0x1d, 0x21, 0x10],
  NORMAL_SIZE: [0x1d, 0x21, 0x00],
  /** Prints what is buffered and feeds the paper by `dots`. */
  FEED_DOTS: (dots: number) => [0x1b, 0x4a, Math.min(dots, 255)],
  /** Feeds to the cutter and cuts all but a corner. */
  CUT: [0x1d, 0x56, 0x42, 0x03],
} as const;

export class TicketBuilder {
  private readonly buffers: Uint8Array[] = [];

  private add(...bytes: (number | readonly number[])[]): this {
    this.buffers.push(Uint8Array.from(bytes.flat()));
    return this;
  }

  /** Twice reset around a line feed: what another program left in the printer can't swallow the first command. */
  init(): this {
    const { INIT, SELECT_CODEPAGE_437, NORMAL_SIZE, ALIGN_LEFT } = ESC_POS_COMMANDS;
    return this.add(INIT, LF, INIT, SELECT_CODEPAGE_437, NORMAL_SIZE, ALIGN_LEFT);
  }

  alignCenter(): this {
    return this.add(ESC_POS_COMMANDS.ALIGN_CENTER);
  }

  alignLeft(): this {
    return this.add(ESC_POS_COMMANDS.ALIGN_LEFT);
  }

  bold(on: boolean): this {
    return this.add(on ? ESC_POS_COMMANDS.BOLD_ON : ESC_POS_COMMANDS.BOLD_OFF);
  }

  doubleHeight(): this {
    return this.add(ESC_POS_COMMANDS.DOUBLE_HEIGHT);
  }

  normalSize(): this {
    return this.add(ESC_POS_COMMANDS.NORMAL_SIZE);
  }

  text(text: string): this {
    this.buffers.push(encodeCp437(text));
    return this;
  }

  println(text: string): this {
    return this.text(text).add(LF);
  }

  /** For what people typed: as it stands when it fits in a line, wrapped at its words when it doesn't. */
  printlnPartido(text: string | null | undefined): this {
    const line = singleLineText(text).trimStart();
    if (displayWidth(line) <= TICKET_COLUMNS) return this.println(line);
    return this.lines(wrapWords(line));
  }

  lines(texts: readonly string[]): this {
    for (const text of texts) this.println(text);
    return this;
  }

  /** A label at the left edge and its value at the right one. */
  pair(label: string, value: string): this {
    return this.println(twoColumns(label, value));
  }

  /** A bold line in the middle; what follows stands on the left again. */
  title(text: string): this {
    return this.alignCenter().bold(true).println(text).bold(false).alignLeft();
  }

  separator(): this {
    return this.println('-'.repeat(TICKET_COLUMNS));
  }

  feed(lines = 1): this {
    return this.add(Array<number>(lines).fill(LF));
  }

  cut(): this {
    return this.add(ESC_POS_COMMANDS.FEED_DOTS(10), ESC_POS_COMMANDS.CUT);
  }

  /** Finished printer bytes, such as a raster image. */
  bitmap(bytes: Uint8Array): this {
    this.buffers.push(bytes);
    return this;
  }

  finalize(): Uint8Array {
    return this.add(ESC_POS_COMMANDS.NORMAL_SIZE, ESC_POS_COMMANDS.ALIGN_LEFT, LF).build();
  }

  build(): Uint8Array {
    return Buffer.concat(this.buffers);
  }
}
