/*
 * Asks a command of the system for the time since the last input and reads the number out of its
 * text.
 */
import { runProgram } from '../../../core/system/run-program'

const MAC = ['ioreg', '-c', 'IOHIDSystem', '-d', '4']
const GNOME = [
  'gdbus',
  'call',
  '--session',
  '--dest=org.gnome.Mutter.IdleMonitor',
  '--object-path=/org/gnome/Mutter/IdleMonitor/Core',
  '--method=org.gnome.Mutter.IdleMonitor.GetIdletime',
]

/** Seconds since the last key or pointer movement anywhere; null when this system doesn't tell. */
export async function systemIdleSeconds(): Promise<number | null> {
  const mac = process.platform === 'darwin'
  const [program = '', ...args] = mac ? MAC : GNOME
  const { code, out } = await runProgram(program, args, { timeoutMs: 2000 })
  // The first group matches the Mac's answer, the second GNOME's.
  const found = /HIDIdleTime"\s*=\s*(\d+)|uint64 (\d+)/.exec(out.toString())
  if (code !== 0 || !found) return null
  // Nanoseconds on the Mac, milliseconds on GNOME: 2500000000 and 2500 both give 2.5.
  return found[1] ? Number(found[1]) / 1e9 : Number(found[2]) / 1e3
}
