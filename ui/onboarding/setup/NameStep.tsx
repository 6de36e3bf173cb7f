/*
 * Asks for the person's name in the settings' own form and goes on once that form reports it
 * saved, not at the press of the button.
 */
import { Button } from '../../kit/Button'
import { MeForm } from '../../shell/settings/MeForm'
import { BackButton, Screen } from './Screen'

/**
 * Shared by the form and the footer's button, which lies outside it; if the two differed, Continue
 * would submit nothing.
 */
const FORM = 'onb-name'

export const NameStep = ({ onBack, onNext }: { onBack(): void; onNext(): void }) => (
  <Screen
    actions={
      <>
        <BackButton onPress={onBack} />
        <Button kind="primary" type="submit" form={FORM}>
          Continue
        </Button>
      </>
    }
  >
    <MeForm id={FORM} focused onSaved={onNext} />
    <p className="qm-quiet-text">
      Kept on this Mac; your teammates see it where you are working. You can change it in Settings ›
      Your name.
    </p>
  </Screen>
)
