/*
 * Edits a brand beside a sample deck and document drawn in it. BrandView loads the brand, the
 * samples and the fonts separately, and Settings turns each field into a small change that goes
 * back up through onChange or onLogo. Every such change passes through after, which waits for the
 * command and then reads both the brand and the samples again, so the fields and the sample pages
 * follow what was saved.
 */
import { useEffect, useRef, useState } from 'react'
import type { BrandChange, BrandDetails } from '../../../core/reports/model/commands'
import { quillmoor } from '../../bridge/quillmoor'
import { ActionBar } from '../../kit/ActionBar'
import { Button } from '../../kit/Button'
import { ErrorPanel } from '../../kit/states'
import { succeeds } from '../../kit/succeeds'
import { useTabTitle } from '../../kit/use-tab-title'
import { useWorkspaceData } from '../../kit/use-workspace-data'
import type { ViewProps } from '../../kit/view'
import './brand.css'
import { BrandSetting, FontSetting, TextSetting } from './BrandSetting'
import { ColourSetting } from './ColourSetting'
import { SamplePage } from './SamplePage'

/** Widths of the pages as a report lays them out. */
const DECK_WIDTH = 960
const DOCUMENT_WIDTH = 794

/** How reports look; each change is saved as it is made, beside a sample in the brand. */
export function BrandView(props: ViewProps) {
  const { target, visible, onPrompt, onOpenView, onError } = props
  const { data, error, reload } = useWorkspaceData(
    (quillmoor) => quillmoor.run('research', 'readBrand', target),
    [target],
    { visible },
  )
  // Loaded apart from the brand, so the settings can be used before the samples are there. The
  // samples wait for both.
  const samples = useWorkspaceData(
    (quillmoor) => quillmoor.run('research', 'brandSample', target),
    [target],
    {
      visible,
    },
  )
  const [fonts, setFonts] = useState<readonly string[]>([])
  useEffect(() => {
    // Asked once for as long as the view is mounted. If it fails the list stays empty, and each
    // font field still offers the font that is set now.
    quillmoor.run('research', 'brandFonts').then(setFonts, () => {})
  }, [])
  const brand = data
  // The name is undefined until the brand has loaded, and the title follows when it has.
  useTabTitle(props, brand?.brand.name)

  // Waits for the command before reading, or the old brand could come back. It reads again after a
  // refusal too, so that the settings show what is really saved. The result tells a text field
  // whether its text was taken, and it comes only when both reads are done.
  const after = async (work: Promise<unknown>) => {
    const isDone = await succeeds(work, onError)
    await Promise.all([reload(), samples.reload()])
    return isDone
  }
  const newBrand = () =>
    onPrompt({
      title: 'New brand',
      label: 'Name, e.g. your team or client',
      confirm: 'Create',
      onSubmit: async (typed) => {
        // The new brand starts from this one only if this one could be read. Otherwise the spread
        // adds no argument, and createBrand gets just the name.
        const base = brand ? [target] : []
        const made = await quillmoor.run('research', 'createBrand', typed, ...base)
        // Opens the brand under the id that the command gave back, which need not be the name as
        // typed.
        onOpenView({ id: 'research.brand', ref: made.brand.id, title: made.brand.name })
      },
    })
  return (
    <section className="qm-view" hidden={!visible}>
      <ActionBar file={brand?.path ?? `reports/brands/${target}.yaml`} {...props}>
        <Button small title="A new preset, starting from this one" onClick={newBrand}>
          New brand…
        </Button>
      </ActionBar>
      <div className="qm-brand">
        <div className="qm-brand-settings">
          <header className="qm-view-header">
            <p className="qm-quiet-text">Report brand</p>
            <h1>{brand?.brand.name ?? target}</h1>
            <p className="qm-quiet-text">
              Colours, fonts, logo, cover and footer lines for every report that uses it. Each
              change is saved as you make it.
            </p>
          </header>
          {error && <ErrorPanel title="Can't open this brand" message={error} />}
          {brand && (
            <Settings
              details={brand}
              fonts={fonts}
              onChange={(change, from = {}) =>
                after(quillmoor.run('research', 'updateBrand', target, change, from))
              }
              onLogo={(path) => after(quillmoor.run('research', 'setBrandLogo', target, path))}
            />
          )}
        </div>
        {brand && samples.data && (
          // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, and has nothing to press
          <section className="qm-brand-samples" aria-label="Sample" tabIndex={0}>
            <h2>Deck</h2>
            <SamplePage title="Sample deck" html={samples.data.deck} width={DECK_WIDTH} />
            <h2>Document</h2>
            <SamplePage
              title="Sample document"
              html={samples.data.document}
              width={DOCUMENT_WIDTH}
            />
          </section>
        )}
      </div>
    </section>
  )
}

function Settings({
  details: { brand, logoData, problems },
  fonts,
  onChange,
  onLogo,
}: {
  details: BrandDetails
  fonts: readonly string[]
  /**
   * Both are partial: change holds only the fields to set, and from holds what those fields said
   * before the edit. Only the text lines pass from; for colours, fonts and the logo BrandView
   * fills in an empty object.
   */
  onChange(change: BrandChange, from?: BrandChange): Promise<boolean>
  onLogo(path: string): Promise<boolean>
}) {
  // The logo has three looks: the picture if logoData is there, the text in logo if only that is
  // set, and None if logo is null. Removing it sends an explicit null, as a change without the
  // field wouldn't mention the logo at all.
  const { name, colours, logo, cover, footer } = brand
  // A ref and not a state, because it has to count at once: a second press before the next render
  // would still see the old state and open a second picker.
  const picking = useRef(false)
  const pickLogo = async () => {
    if (picking.current) return
    picking.current = true
    // The flag is cleared in finally, so a picker that fails doesn't leave the button dead. It is
    // cleared before the logo is saved, which means that only the picking itself is guarded.
    const path = await quillmoor.media.pick('logo').finally(() => {
      picking.current = false
    })
    // Without a path nothing was picked, and the logo stays as it is.
    if (path) await onLogo(path)
  }
  // Props shared by the three text lines. The id names both the field and the brand, so text typed
  // for one brand isn't taken for that of another.
  const line = (field: 'name' | 'cover' | 'footer', value: string) => ({
    id: `${field} of brand ${brand.id}`,
    value,
    // Typing Internal into an empty footer calls onChange({ footer: 'Internal' }, { footer: '' }).
    // An emptied name doesn't get this far, because TextSetting stops an empty text when it is
    // required; an emptied cover or footer is passed on as ''.
    onCommit: (text: string, from: string) => onChange({ [field]: text }, { [field]: from }),
  })
  return (
    <>
      <BrandSetting label="Name">
        <TextSetting {...line('name', name)} required />
      </BrandSetting>
      <BrandSetting label="Primary" hint="Headings and the cover title">
        <ColourSetting value={colours.primary} onCommit={(primary) => onChange({ primary })} />
      </BrandSetting>
      <BrandSetting
        label="Accent"
        hint="The cover, chapter slides, quote marks, Finding counts and links"
      >
        <ColourSetting value={colours.accent} onCommit={(accent) => onChange({ accent })} />
      </BrandSetting>
      <BrandSetting label="Heading font">
        <FontSetting
          value={brand.fonts.heading}
          fonts={fonts}
          onCommit={(heading) => onChange({ heading })}
        />
      </BrandSetting>
      <BrandSetting label="Body font">
        <FontSetting
          value={brand.fonts.body}
          fonts={fonts}
          onCommit={(body) => onChange({ body })}
        />
      </BrandSetting>
      <BrandSetting label="Logo" hint="On the cover">
        <span className="qm-brand-logo">
          {logoData ? <img src={logoData} alt="Logo" /> : (logo ?? 'None')}
        </span>
        <Button small onClick={pickLogo}>
          {logo ? 'Change…' : 'Choose…'}
        </Button>
        {logo && (
          <Button kind="quiet" small onClick={() => onChange({ logo: null })}>
            Remove
          </Button>
        )}
      </BrandSetting>
      <BrandSetting label="Cover line" hint="E.g. Research team · Internal">
        <TextSetting {...line('cover', cover)} placeholder="None" />
      </BrandSetting>
      <BrandSetting label="Footer" hint="At the foot of every slide or page">
        <TextSetting {...line('footer', footer)} placeholder="None" />
      </BrandSetting>
      {problems.length > 0 && (
        <ul className="qm-brand-problems" role="status">
          {problems.map((problem) => (
            <li key={problem}>{problem}</li>
          ))}
        </ul>
      )}
    </>
  )
}
