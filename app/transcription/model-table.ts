/** A file that transcription needs and that downloads on first use. */
export interface Model {
  /** Its name in the store's folder. */
  file: string
  /** As messages call it. */
  label: string
  url: string
  sha256: string
  bytes: number
}

const HUB = 'https://huggingface.co'
const whisper = (file: string, label: string, bytes: number, sha256: string): Model => ({
  file,
  label,
  url: `${HUB}/ggerganov/whisper.cpp/resolve/main/${file}`,
  sha256,
  bytes,
})

export const WHISPER_MODELS = {
  'large-v3-turbo': whisper(
    'ggml-large-v3-turbo-q5_0.bin',
    'speech model',
    574_041_195,
    '394221709cd5ad1f40c46e6031ca61bce88931e6e088c188294c6d5a55ffa7e2',
  ),
  base: whisper(
    'ggml-base.bin',
    'speech model (base)',
    147_951_465,
    '60ed5bc3dd14eea856493d334349b405782ddcaf0028d4b5df4088345fba2efe',
  ),
  tiny: whisper(
    'ggml-tiny.bin',
    'speech model (tiny)',
    77_691_713,
    'be07e048e1e599ad46341c8d2a135645097a538221678b7acdd1b1919c6e1b21',
  ),
} as const

/** The one that transcribes. */
export const USUAL_MODEL: keyof typeof WHISPER_MODELS = 'large-v3-turbo'

export interface SpeakerModels {
  /** Finds where somebody speaks. */
  segmentation: Model
  /** Tells one voice from another. */
  embedding: Model
}

export const SPEAKER_MODELS: SpeakerModels = {
  segmentation: {
    file: 'pyannote-segmentation-3.0.onnx',
    label: 'speaker segmentation model',
    url: `${HUB}/csukuangfj/sherpa-onnx-pyannote-segmentation-3-0/resolve/main/model.onnx`,
    sha256: '220ad67ca923bef2fa91f2390c786097bf305bceb5e261d4af67b38e938e1079',
    bytes: 5_992_913,
  },
  // Keeps the two voices of a call apart far more often than smaller models do.
  embedding: {
    file: '3dspeaker-eres2net-base-16k.onnx',
    label: 'speaker recognition model',
    url: 'https://github.com/k2-fsa/sherpa-onnx/releases/download/speaker-recongition-models/3dspeaker_speech_eres2net_base_sv_zh-cn_3dspeaker_16k.onnx',
    sha256: '1a331345f04805badbb495c775a6ddffcdd1a732567d5ec8b3d5749e3c7a5e4b',
    bytes: 39_593_761,
  },
}
