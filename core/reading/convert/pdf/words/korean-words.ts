/** Particles, and what verbs are made of: no word of their own. */
const ENDING =
  /^(?:[을를은는가의에와과로도며요고면다]|에서|에게|에는|으로|까지|부터|처럼|보다|라[고는며]|였[고다]|들[은을이의]?|하(?:고|지|는|여|거나|려면)|합니다|했습니다|되(?:지|는|어|었습니다)|됩니다|습니다|입니다|니다)(?=[\s.,!?)]|$)/

export const beginsWithEnding = (text: string): boolean => ENDING.test(text)

/** What people say most in interviews and reports: nouns, adverbs, and the first syllables of some verbs. */
const WORDS = new Set(
  `가격 가장자리 구분 가게 가끔 가능 가장 가족 가지 간단 간호사 갑자기 강의 같이 거의 걱정 건강 검색 결과 결국 결정 결제 경우 경험 계속
계정 계획 고객 고민 고장 공부 공유 과정 관리 관심 광고 교사 교육 구매 굉장히 그냥 그날 그때 그래서 그러면 그런데 그리고 그만
그만두 그만둔 그만둘 그만둡 글씨 금액 기간 기기 기능 기다리 기록 기본 기사 기억 기업 기존 기준 나중 날짜 남편 내용 내일 냉장고 노트북
녹음 농촌 누구 느낌 능력 다시 다음 다행 단계 단어 당황 대부분 대신 대학 대학생 대화 댓글 도구 도서관 도움 동네 동료 동생 뒤로 등록
디자인 때문 로그인 마음 마지막 마트 만족 많이 매우 매일 매주 먼저 메뉴 메시지 면담 면접 목소리 목적 문의 문자 문제 물건 물론 미리 바로 반면
방문 방법 방식 배송 버튼 번호 별로 병원 보통 복잡 부모 부분 부분적 부탁 분석 분위기 불만 불안 불편 비교 비밀번호 비용 사람 사람들 사실
사용 사용자 사이트 사장 사진 상담 상당히 상품 상황 새로 생각 서비스 서로 서류 선물 선생님 선택 설명 설문 설정 성공 세상 소개 소리 속도
손님 솔직히 쇼핑 수업 순서 스스로 스트레스 시간 시스템 시작 시장 시험 신청 신청서 신호 실수 실제 실패 싫어 아내 아마 아이 아이들 아주 안경
안내 안전 안정 알림 앞으로 약간 약관 약속 어느 어디 어려움 어르신 언제 얼마 업무 업체 여기 여러 여행 역시 연결 연구 연구자 연락 영상 영수증
예약 예전 예정 오늘 오래 오류 오히려 온라인 완전히 요금 요즘 요청 용어 우리 우선 운동 원래 위치 은퇴 은행 음식 음악 응답 의견 의미 이것 이날
이때 이름 이미 이번 이상 이야기 이용 이유 이전 이해 이후 인증 인터넷 인터뷰 일단 일부 일정 일주일 입력 자녀 자동 자료 자리 자세히 자신 자주 작년
작업 잠깐 잠시 장점 저장 저희 전국 전기 전부 전체 전혀 전화 절반 절차 점심 점점 정도 정리 정말 정보 제공 제안 제일 제품 조금 조사 종이 주로
주말 주문 주민 준비 중간 중요 지금 지난 지역 직원 직장 직접 진짜 진행 질문 집중 차라리 차이 참가자 참고 참여 처리 처음 천천히 첨부 첫째 초등학교 최근
최대한 추가 추천 출근 충분히 취소 친구 컴퓨터 크기 택시 테스트 통화 특별히 특히 파일 편리 편하게 평가 평소 포함 표시 품질 프로그램 프로젝트 필요
하나 하루 학교 학생 한국 한꺼번에 한동안 한번 한참 할인 항상 해결 핸드폰 혹시 혼자 화면 확실히 확인 환불 환경 활용 회사 회원 회의 후기
횟수 휴가 휴대전화 휴대폰 흥미 힘들`
    .split(/\s+/)
    .filter((word) => word.length > 1),
)
const LONGEST = 5

/** The common word with which a run of syllables begins, if nothing but a particle or the like follows. */
function wordOf(syllables: string, least: number): string | null {
  for (let length = Math.min(LONGEST, syllables.length); length > least; length--) {
    const [word, rest] = [syllables.slice(0, length), syllables.slice(length)]
    if (WORDS.has(word) && (rest === '' || beginsWithEnding(rest))) return word
  }
  return null
}

/** No word begins with these endings. */
const NEVER_FIRST = /^(?:처럼|에서|에게|에는|으로|까지|부터|습니다|입니다|라는|라고|지만|는데|면서)/
const DIGIT = /(?:^|[십백천만])[이삼사오육칠팔구]$/

const NUMBER =
  /^(?:[한두세네]|다섯|여섯|일곱|여덟|아홉|열|스무|[이삼사오육칠팔구]?십[일이삼사오육칠팔구]?|[삼사오육칠팔])$/
const COUNTED =
  /^(?:명|분|초|개|번|달|시간|살|권|장|대|가지|사람|잔|주|마리)(?:[이가을를은는의에도씩쯤만]|에서|으로|동안|이나|까지|부터)?$/

/**
 * Whether a blank parts two runs of Korean syllables, the last before a place and the first behind it: false where both
 * are one common word, true where each is one, null where none tells.
 */
export function partsCommonWords(before: string, behind: string): boolean | null {
  if (NEVER_FIRST.test(behind) || (DIGIT.test(before) && /^[십백천만]/.test(behind))) return false
  if (NUMBER.test(before) && COUNTED.test(behind)) return true
  if (wordOf(before + behind, before.length)) return false
  return wordOf(before, 1) && wordOf(behind, 1) ? true : null
}
