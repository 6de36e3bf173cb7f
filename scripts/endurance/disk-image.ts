import { execFileSync } from 'node:child_process'
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/** How ext4 is told to stop at once: what isn't on the disk by now will never be. */
const CUT =
  'open F, "<", $ARGV[0] or die $!; $how = pack "L", 2; ioctl F, 0x8004587d, $how or die $!'

const run = (program: string, ...args: string[]) =>
  execFileSync(program, args, { stdio: ['ignore', 'ignore', 'pipe'] })

/** A disk in a file, whose power can be cut. Only root on Linux can make one. */
export class DiskImage {
  readonly folder: string
  private readonly image: string

  constructor(home: string, megabytes: number) {
    this.folder = join(home, 'disk')
    this.image = join(home, 'disk.img')
    mkdirSync(this.folder)
    run('truncate', '-s', `${megabytes}M`, this.image)
    run('mkfs.ext4', '-q', this.image)
    this.start()
  }

  start(): void {
    run('mount', '-o', 'loop', this.image, this.folder)
  }

  cutPower(): void {
    run('perl', '-e', CUT, this.folder)
  }

  /** Once nobody uses it any more. */
  stop(): void {
    run('umount', this.folder)
  }
}

/** Whether this machine lets a program make a disk. */
export function canMount(): boolean {
  if (process.platform !== 'linux' || process.getuid?.() !== 0) return false
  const home = mkdtempSync(join(tmpdir(), 'quillmoor-disk-'))
  try {
    new DiskImage(home, 8).stop()
    return true
  } catch {
    return false
  } finally {
    rmSync(home, { recursive: true, force: true })
  }
}
