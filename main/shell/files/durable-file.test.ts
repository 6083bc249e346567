/*
 * Checks that the last good content survives failed writes, damaged files and killed processes.
 * The shared cases run against both the waiting and the blocking form, on a real temporary folder,
 * and compare everything that lies beside the file afterwards. Console warnings and errors are
 * collected in `logged`, so that tests can also check what was said. The crash cases need a
 * separate process and cover the waiting form alone.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import fs from 'node:fs';
import path from 'node:path';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import {
  readJsonWithBackup,
  readJsonWithBackupSync,
  writeFileAtomic,
  writeFileAtomicSync,
  type DurableReadOptions,
} from './durable-file';
import { temporaryFolder } from './testing/temporary-folder';

const label = '[Prueba]';
/**
 * Damage shows in two ways: truncated text throws, while "{}" gives null. The reader must treat
 * both as unusable.
 */
const parse = (text: string) => (JSON.parse(text) as { n?: number }).n ?? null;
const json = (n: number) => JSON.stringify({ n });

const forms = [
  { form: 'waiting', write: writeFileAtomic, read: readJsonWithBackup },
  {
    form: 'blocking',
    // The async wrapper turns a synchronous throw into a rejection, so that `rejects` serves both
    // forms.
    write: async (...args: Parameters<typeof writeFileAtomicSync>) => writeFileAtomicSync(...args),
    read: async (file: string, parser: typeof parse, options: DurableReadOptions) =>
      readJsonWithBackupSync(file, parser, options),
  },
];

let folder: string;
let file: string;
let logged: string[];

beforeEach(() => {
  folder = temporaryFolder();
  file = path.join(folder, 'settings', 'station.json');
  logged = [];
  for (const level of ['warn', 'error'] as const)
    vi.spyOn(console, level).mockImplementation((...parts) => void logged.push(parts.join(' ')));
});

/** What lies beside the file: name and content. */
const onDisk = () =>
  Object.fromEntries(
    fs
      .readdirSync(path.dirname(file))
      .map((name) => [name.replace(/\d{13}$/, '<time>'), fs.readFileSync(path.join(path.dirname(file), name), 'utf8')]),
  );

/**
 * The keys are suffixes to the file's name: '' is the file itself and '.bak' its backup. Even an
 * empty object creates the folder, which `onDisk` needs in order to list it.
 */
function put(contents: object): void {
  fs.mkdirSync(path.dirname(file), { recursive: true });
  for (const [suffix, text] of Object.entries(contents)) fs.writeFileSync(file + suffix, text as string);
}

describe.each(forms)('$form form', ({ write, read }) => {
  test('keeps the replaced content as the backup and leaves no temporary file', async () => {
    await write(file, json(1), { backup: true, label });
    // The first write finds nothing to back up. That is no failure, so the empty log at the end
    // covers this step too.
    expect(onDisk()).toEqual({ 'station.json': json(1) });
    await write(file, json(2), { backup: true, label });
    await write(file, json(3), { backup: true, label });
    expect(onDisk()).toEqual({ 'station.json': json(3), 'station.json.bak': json(2) });
    expect(logged).toEqual([]);
  });

  test.each([
    { name: 'nothing there', before: {}, value: null, source: 'none', after: {} },
    {
      name: 'only a backup',
      before: { '.bak': json(7) },
      value: 7,
      source: 'backup',
      after: { 'station.json': json(7), 'station.json.bak': json(7) },
    },
    {
      name: 'a truncated file with a backup',
      before: { '': '{"n":', '.bak': json(7) },
      value: 7,
      source: 'backup',
      raw: '{"n":',
      after: { 'station.json': json(7), 'station.json.bak': json(7), 'station.json.corrupto-<time>': '{"n":' },
    },
    {
      name: "a file that somebody repaired with Windows' tools",
      before: { '': `\uFEFF${json(3)}`, '.bak': json(7) },
      value: 3,
      source: 'main',
      after: { 'station.json': `\uFEFF${json(3)}`, 'station.json.bak': json(7) },
    },
    {
      name: 'an empty file and a damaged backup',
      before: { '': '', '.bak': '{}' },
      value: null,
      source: 'none',
      raw: '',
      after: { 'station.json.bak': '{}', 'station.json.corrupto-<time>': '' },
    },
  ])('reads $name', async ({ before, value, source, raw, after }) => {
    put(before);
    const result = await read(file, parse, { label });
    expect(result).toMatchObject({ value, source });
    // Rows without `raw` expect undefined, which means that nothing was reported as corrupt. The
    // empty file does count as corrupt, with '' as its raw text.
    expect(result.corrupt?.raw).toBe(raw);
    expect(onDisk()).toEqual(after);
  });

  // A link to itself can't be read, not even by root, and a write would replace it.
  test('fails on a file that is there but unreadable, and touches nothing', async () => {
    put({ '.bak': json(7) });
    fs.symlinkSync(file, file);
    await expect(read(file, parse, { label })).rejects.toMatchObject({ code: 'ELOOP' });
    expect(fs.lstatSync(file).isSymbolicLink()).toBe(true);
    // The link and the backup: nothing was moved aside and no temporary file was made. `onDisk`
    // can't serve here, as it would try to read the link.
    expect(fs.readdirSync(path.dirname(file))).toHaveLength(2);
  });

  test.skipIf(!fs.existsSync('/dev/full'))('a full disk fails the write and costs nothing', async () => {
    put({ '': json(1), '.bak': json(0) });
    // Opening the temporary file follows this link, so the text goes to a device that is always
    // full. The flush comes before the backup copy, which is why the backup still holds 0 and not
    // 1. The cleanup then removes the link.
    fs.symlinkSync('/dev/full', `${file}.tmp`);
    await expect(write(file, json(2), { backup: true, label })).rejects.toMatchObject({ code: 'ENOSPC' });
    expect(onDisk()).toEqual({ 'station.json': json(1), 'station.json.bak': json(0) });
  });

  test('a damaged file that could not be moved aside never becomes the backup', async () => {
    put({ '': 'clave secreta', '.bak': json(7) });
    // Each form uses a different one of these, and looks it up on `fs` at the time of the call, so
    // the spies reach it.
    const rename = [vi.spyOn(fs, 'renameSync'), vi.spyOn(fs.promises, 'rename')];
    for (const spy of rename)
      spy.mockImplementation(() => {
        // This throws at once in both forms. It hits the move aside and then the restoring write
        // too, so the damaged text stays in place while the backup's 7 is still returned.
        throw Object.assign(new Error('locked'), { code: 'EBUSY' });
      });
    const result = await read(file, parse, { label, sensitive: true });
    expect(result).toEqual({ value: 7, source: 'backup', corrupt: { quarantinedAt: null, raw: 'clave secreta' } });
    expect(logged.join()).not.toContain('clave secreta');

    for (const spy of rename) spy.mockRestore();
    // Renaming works again, but the module remembers that this path holds damaged content and
    // skips the copy. Otherwise the damaged text would replace the 7 in the backup.
    await write(file, json(8), { backup: true, label });
    expect(onDisk()).toEqual({ 'station.json': json(8), 'station.json.bak': json(7) });
  });
});

// Another process writes and is killed at one step; what it left must still hold a whole content.
test.each(['open', 'copyFile', 'rename'])('a crash at "%s" keeps the last good content', async (step) => {
  // Different numbers show which content survives: 1 is current, 0 is the older backup and 2 is
  // the write that gets killed.
  put({ '': json(1), '.bak': json(0) });
  // "open" dies with half a text in the temporary file, "copyFile" before the backup changes, and
  // "rename" with all ready except the last step. SIGKILL lets no `finally` or cleanup run.
  const script = `
    import fs from 'node:fs';
    import { runnerImport } from 'vite';
    const { module } = await runnerImport('./main/shell/files/durable-file.ts', { configFile: false });
    const die = () => process.kill(process.pid, 'SIGKILL');
    const { open } = fs.promises;
    fs.promises['${step}'] = '${step}' === 'open'
      ? async (...args) => { const handle = await open(...args); await handle.writeFile('{"n'); die(); }
      : die;
    await module.writeFileAtomic(${JSON.stringify(file)}, '${json(2)}', { backup: true, label: '' });`;
  const child = spawn(process.execPath, ['--input-type=module', '-e', script], { stdio: 'inherit' });
  expect(await once(child, 'exit')).toEqual([null, 'SIGKILL']);

  // The leftover proves that the process died in the middle of the write. The next write must cope
  // with it, since the temporary name is fixed: opening with 'w' empties it first.
  expect(fs.existsSync(`${file}.tmp`)).toBe(true);
  expect(await readJsonWithBackup(file, parse, { label })).toEqual({ value: 1, source: 'main', corrupt: null });
  await writeFileAtomic(file, json(3), { backup: true, label });
  // Whichever step was hit, the backup ends as 1, the content that this write replaced.
  expect(onDisk()).toEqual({ 'station.json': json(3), 'station.json.bak': json(1) });
});
