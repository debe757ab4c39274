// @ts-check
import { spawn, spawnSync } from 'node:child_process';
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

const LONGEST_START_MS = 30_000;

/** True when programs can play and record sound. @param {NodeJS.ProcessEnv} [env] */
export const hasSound = (env = process.env) =>
  process.platform !== 'linux' || spawnSync('pactl', ['info'], { env, stdio: 'ignore', timeout: 5000 }).status === 0;

/**
 * Shell command that runs a sound server. It stops the server and deletes the server's files when the command's input
 * closes, for example because this process has crashed.
 */
const serverCommand = 'pulseaudio "$@" & read end; kill $!; wait; rm -rf "$PULSE_RUNTIME_PATH"';

/**
 * Starts a virtual sound card, which programs with this `env` use. Its microphone records everything that is played on
 * its output "room".
 * @returns {Promise<{ env: Record<string, string>, stop: () => void }>}
 */
export async function startVirtualSound() {
  const folder = mkdtempSync(join(tmpdir(), 'sound-'));
  const socket = join(folder, 'socket');
  const modules = [
    `module-native-protocol-unix socket=${socket} auth-anonymous=1`,
    'module-null-sink sink_name=loudspeaker sink_properties=device.description=Loudspeaker',
    'module-null-sink sink_name=room sink_properties=device.description=Room',
    'module-remap-source master=room.monitor source_name=microphone source_properties=device.description=Microphone',
  ];
  const args = ['-n', '--daemonize=no', '--exit-idle-time=-1', '--use-pid-file=no', '--disallow-exit'];
  // Keeps PulseAudio away from the session bus, because only one server can register there.
  const noBus = { DBUS_SESSION_BUS_ADDRESS: 'disabled:', DISPLAY: '' };
  const env = { ...process.env, ...noBus, PULSE_RUNTIME_PATH: folder, XDG_RUNTIME_DIR: folder, HOME: folder };
  const loads = modules.map((module) => `--load=${module}`);
  const server = spawn('sh', ['-c', serverCommand, 'sh', ...args, ...loads], {
    env,
    detached: true,
    stdio: ['pipe', 'ignore', 'ignore'],
  });
  const stop = () => void server.stdin.end();
  const client = { PULSE_SERVER: `unix:${socket}` };
  const deadline = Date.now() + LONGEST_START_MS;
  while (!hasSound({ ...process.env, ...client })) {
    if (Date.now() > deadline) {
      stop();
      throw new Error('The virtual sound card did not start.');
    }
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
  spawnSync('pactl', ['set-default-sink', 'loudspeaker'], { env: { ...process.env, ...client } });
  spawnSync('pactl', ['set-default-source', 'microphone'], { env: { ...process.env, ...client } });
  return { env: client, stop };
}
