import path from 'node:path';
import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';
import { readSettingsFile } from './main/shell/files/edited-files.ts';
import { packagesBesideTheBuilds } from './scripts/packages-beside-the-builds.mjs';

const root = import.meta.dirname;
const at = (...parts: string[]) => path.join(root, ...parts);

const nodeProgram = (outDir: string, input: Record<string, string>, external = packagesBesideTheBuilds) => ({
  consumer: 'server' as const,
  resolve: { noExternal: true as const, external, conditions: ['node', 'module', 'import', 'default'] },
  build: {
    ssr: true,
    outDir: at(outDir),
    emptyOutDir: false,
    copyPublicDir: false,
    sourcemap: true,
    license: { fileName: `${Object.keys(input)[0]}-licenses.md` },
    target: 'node24',
    minify: false,
    // All beside each other: the program finds its threads by their place next to the file that starts them.
    rollupOptions: {
      input,
      output: { format: 'es' as const, entryFileNames: '[name].js', chunkFileNames: '[name].js' },
    },
  },
});

/** What the start needs, in a few files of similar size: the browser parses each while the next one arrives. */
const startChunks = [
  { name: 'react', test: /node_modules[\\/](react|react-dom|scheduler)[\\/]/ },
  { name: 'forms', test: /node_modules[\\/](zod|react-hook-form|@hookform)[\\/]/ },
  { name: 'primitives', test: /node_modules[\\/]@(base|floating)-ui[\\/]/ },
  { name: 'libraries', test: /node_modules[\\/]/ },
  { name: 'access', test: /src[\\/]common[\\/](access|session|routing)[\\/]/ },
  { name: 'start' },
].map((group) => ({ ...group, tags: ['$initial' as const] }));

/** Vite itself reads the settings as plain UTF-8 only. It prefers what the environment holds. */
const windowSettings: Plugin = {
  name: 'window-settings',
  config({ root: folder = root }, { mode }) {
    for (const file of [`.env.${mode}.local`, `.env.${mode}`, '.env.local', '.env'])
      for (const [name, value] of Object.entries(readSettingsFile(path.join(folder, file)) ?? {}))
        if (name.startsWith('VITE_WINDOW_')) process.env[name] ??= value;
  },
};

/** One configuration for the interface, the bridge script, the main process and the local backend. */
export default defineConfig({
  root,
  base: './',
  plugins: [windowSettings, react(), tailwindcss()],
  resolve: { alias: { '@main': at('main'), '@': at('src') } },
  server: { host: '127.0.0.1', port: 5173 },
  environments: {
    client: {
      build: {
        outDir: at('dist'),
        target: 'chrome120',
        sourcemap: true,
        license: { fileName: 'licenses.md' },
        chunkSizeWarningLimit: 2000,
        rollupOptions: { output: { codeSplitting: { groups: startChunks } } },
      },
    },
    bridge: {
      consumer: 'client',
      build: {
        outDir: at('dist-main'),
        emptyOutDir: false,
        copyPublicDir: false,
        target: 'chrome120',
        rollupOptions: {
          input: { bridge: at('main/bridge/bridge-script.ts') },
          output: { format: 'iife', entryFileNames: '[name].js' },
        },
      },
    },
    main: nodeProgram('dist-main', {
      main: at('main/shell/main.ts'),
      'logo-thread': at('main/services/printing/logo-thread.ts'),
    }),
    // A build of its own, as the main process takes the sync client from its package.
    replicaThread: nodeProgram('dist-main', { 'replica-thread': at('main/powersync/replica-thread.ts') }, [
      'better-sqlite3',
    ]),
    service: nodeProgram('dist-service', { service: at('service/main.ts') }),
  },
  builder: {
    async buildApp(builder) {
      await Promise.all(Object.values(builder.environments).map((environment) => builder.build(environment)));
    },
  },
});
