/*
 * Plays out changes to folders that make a path mean different things in different copies of one
 * Workspace. Each scene takes its researchers through a fixed order of steps, with chance deciding
 * some details. The explicit syncs settle what one of them knows of the other when the next step
 * is taken, so moving one changes the scene. Every scene ends with somebody's work not yet synced,
 * and those that return DELETED have one person delete what another is still using.
 */
import { DELETED, NAMES, type Scene } from './git-stage'

/**
 * Has to differ from the id of the Study that is already there, or the two would be one to the
 * records.
 */
const OTHER = 'study-b000000000'

/** A folder has one record today and another one tomorrow: only the records tell which is which. */
export const RECORD_SCENES: Record<string, Scene> = {
  async 'a Study is begun under the old name of another'({ ana, ben, random }) {
    // Taken before the rename, since the second Study needs the path that the first one leaves.
    // Ben goes on writing in the first one, still under that path.
    const old = ana.study()!
    await ana.renameStudy(random.pick(NAMES))
    await ana.beginStudy(old, OTHER)
    await ben.writePlan(5)
    await ben.takeNotes(ben.sessions()[0]!, 4)
    await ben.importSession('lee', 'S09')
    if (random.next() < 0.5) await ben.sync()
  },
  async 'a Session is imported under the old name of another'({ ana, ben, random }) {
    const [kim] = ana.sessions()
    await ana.move(kim!, `${kim}-1`)
    // The new Session gets the path that was just left, while Ben's Notes below are for the one
    // that moved away.
    await ana.takeNotes(await ana.importSession('kim', random.pick(['S00', 'S09'])), 4)
    await ben.takeNotes(kim!, 6)
    if (random.next() < 0.5) await ben.sync()
  },
  async 'a Session takes the place of a deleted one'({ ana, ben, random }) {
    const [kim, noor] = ana.sessions()
    await ana.deleteSession(kim!)
    await ana.takeNotes(await ana.importSession('kim', 'S00'), 6)
    // Ben writes in the other Session, so nothing of his is in the deleted one. The next scene
    // differs in just this.
    await ben.takeNotes(noor!, 6)
    if (random.next() < 0.5) await ben.sync()
  },
  async 'a Session takes the place of one that another writes in'({ ana, ben, random }) {
    const [kim] = ana.sessions()
    await ana.deleteSession(kim!)
    await ana.takeNotes(await ana.importSession('kim', 'S00'), 6)
    // These Notes belong to the Session that Ana deleted, though her copy has a new one at the
    // same path.
    await ben.takeNotes(kim!, 6)
    if (random.next() < 0.5) await ben.sync()
    return DELETED
  },
  async 'two begin a Study under one name'({ ana, ben }) {
    await ben.beginStudy('studies/prices', OTHER)
    await ben.sync()
    // Ana hasn't synced since Ben began his, so for her the name is still free. The ids differ:
    // these are two Studies, not one that was begun twice.
    await ana.beginStudy('studies/prices', 'study-c000000000')
    await ana.takeNotes(await ana.importSession('lee', 'S09', 'studies/prices'), 8)
  },
  async 'a Session moves into a Study that another deletes'({ ana, ben, random }) {
    await ana.beginStudy('studies/prices', OTHER)
    await ana.takeNotes(await ana.importSession('lee', 'S09', 'studies/prices'), 4)
    await ana.sync()
    await ben.sync()
    const [kim] = ben.sessions()
    await ben.move(kim!, 'studies/prices/sessions/kim')
    if (random.next() < 0.7) await ben.takeNotes('studies/prices/sessions/kim', 4)
    if (random.next() < 0.7) await ben.sync()
    // Ana hasn't heard of the move, so she still finds the Session at its old path. She then
    // deletes the Study that Ben has moved it into.
    await ana.takeNotes(kim!, 6)
    await ana.correct(kim!, 0)
    await ana.deleteSession('studies/prices')
    return DELETED
  },
  async 'a Session moves out of a Study that another deletes'({ ana, ben, random }) {
    await ana.beginStudy('studies/prices', OTHER)
    await ana.sync()
    await ben.sync()
    const lee = await ben.importSession('lee', 'S09', 'studies/prices')
    await ben.takeNotes(lee, 6)
    await ben.sync()
    // Brings Ben's Session to Ana before she takes the Study away, so that it is part of what she
    // removes while he moves it out.
    await ana.sync()
    await ana.deleteSession('studies/prices/plan')
    await ana.remove('studies/prices')
    await ben.move(lee, `${ben.study()}/sessions/lee-1`)
    if (random.next() < 0.5) await ben.takeNotes(`${ben.study()}/sessions/lee-1`, 3)
    if (random.next() < 0.5) await ben.sync()
  },
  async 'an old clone comes back after months'({ ana, ben, random, join }) {
    // Cem writes three things and never syncs, so all that follows happens without him.
    const cem = await join('Cem')
    await cem.takeNotes(cem.sessions()[0]!, 6)
    await cem.takeNotes(await cem.importSession('lee', 'S09'), 4)
    await cem.jot(`${cem.study()}/plan/ideas.md`)
    for (const [n, name] of NAMES.entries()) {
      // They take turns, Ben first. Each turn renames the Study and begins another in the folder
      // it left, so a path that Cem knows may have had several owners by the end.
      const [member, other] = n % 2 ? [ana, ben] : [ben, ana]
      const old = member.study()!
      await member.renameStudy(name)
      await member.beginStudy(old, `study-c00000000${n}`)
      await member.takeNotes(await member.importSession('kim', 'S00', old), 2)
      await member.takeNotes(member.sessions()[0]!, 2)
      await member.sync()
      // The other one takes over from here in the next turn, and needs the new names for it.
      await other.sync()
    }
    const kim = random.pick(ben.sessions())
    await ben.move(kim, 'studies/onboarding/sessions/from-before')
    await ben.sync()
  },
  async 'the texts of a folder are renamed while all write in them'({ ana, ben, random }) {
    const text = (name: string) => `${ana.study()}/plan/${name}.md`
    // Two or three texts, each then continued two to four times.
    const names = ['aims', 'people', 'method'].slice(0, 2 + random.below(2))
    for (const name of names) {
      await ana.jot(text(name))
      for (let more = 2 + random.below(3); more > 0; more--) await ana.goOn(text(name))
    }
    await ana.sync()
    await ben.sync()
    for (const name of names) {
      await ben.goOn(text(name), 'above')
      // About one text in five keeps its name, and only Ben writes in it.
      if (random.next() < 0.2) continue
      const now = text(`${random.below(1000)}`)
      await ana.move(text(name), now)
      await ana.goOn(now)
    }
    if (random.next() < 0.5) await ben.sync()
  },
  async 'a file has the name of another’s folder'({ ana, ben, random }) {
    // A file for Ana and a folder for Ben; git can't have both at one path.
    const ideas = `${ana.study()}/ideas`
    await ana.jot(ideas)
    await ben.jot(`${ideas}/one.md`)
    if (random.next() < 0.5) await ben.sync()
  },
}
