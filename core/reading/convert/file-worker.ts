import { answerRequests } from '../../kernel/helper-process'
import { readers } from './readers'

answerRequests(readers)
